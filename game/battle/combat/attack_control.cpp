/*
 * Sends the player's steps in an attack to the server, each as one request, and writes the turn
 * number into its sign. No answer is handled here.
 */
#include "game/battle/combat/attack_control.h"

#include "engine/ui/draw.h"
#include "lib/net/http_request.h"

namespace {

template <class... A> void Send(std::string_view method, const A&... arguments) {
  auto request = Make<JSONRequest>("Attack", method, true);
  (request->AddParam(arguments), ...);
  request->Send();
}

}

void AttackControl::Start(const Dict<std::string, int>& foods) { Send("Start", foods); }
void AttackControl::Process() { Send("Process"); }
void AttackControl::ProcessWithChoice(int choice) { Send("ProcessWithChoice", choice); }
void AttackControl::ProcessWithMatch(const List<int>& answers) { Send("ProcessWithMatch", answers); }
void AttackControl::Comeback() { Send("Comeback"); }

void TurnChangeUI::SetData(int turn) { tf_turnValue->text = std::to_string(turn); }
