/*
 * Runs a conversation from a list of script lines, stepping through it by taps. SetData loads the
 * talk with Begin and makes the first step; OnClickNext then applies speaker lines, and stops at a
 * spoken line, at a group of choices or at the end. The shared index points to the next unread
 * line, and state CHOICE holds taps back until a choice loads another talk through Begin.
 * ShowSpeaker leaves id, side and motion behind for Say, which puts the words in a new box and
 * pushes the former one aside.
 */
#include "game/progress/talk/talking_ui.h"

#include "engine/app/app.h"
#include "engine/sound/sound.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/talk/talk_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

constexpr float shrunk = 0.6f, shrunkHeight = 150, shrinkSeconds = 0.5f;

// Gives one field of a line split at commas: "#YES,Of course" has "#YES" at place 0 and "Of
// course" at 1. A further comma would end the choice's text there. A place that the line doesn't
// have gives the fallback.
std::string Piece(std::string_view line, size_t place, std::string_view otherwise = {}) {
  const auto fields = Split(line, ',');
  return std::string(place < fields.size() ? fields[place] : otherwise);
}

}

// ---------------------------------------------------------------- its pieces

void TalkingBox::SetData(const std::string& title, const std::string& script) {
  tf_title->text = title == USER ? UserControl::MyUserInfoData()->name : MLocaleManager::Get(title);
  tf_script->text = script;
  nextGO->SetActive(true);
}
void TalkingBox::Shirink(float toSide) {
  nextGO->SetActive(false);
  const Motion motion{.seconds = shrinkSeconds, .ease = Ease::outQuart};
  ScaleTo(object, Vec3(shrunk), motion);
  LocalMoveTo(object, {object->LocalPos().x + toSide, shrunkHeight, 0}, motion);
}
void TalkingBox::OnRecycle() {
  MUIItem::OnRecycle();
  // Boxes are reused, so the running tweens are stopped before the scale is set back; otherwise
  // they could shrink the box again in its next use.
  KillTweens(object);
  object->SetScale(Vec3(1));
}

void TalkingChoiceItemUI::SetData(const std::string& choiceScript, Callback<Lease<TalkingChoiceItemUI>> onClick) {
  talkKey = Piece(choiceScript, 0);
  tf_choice->text = Piece(choiceScript, 1);
  onClickEvent = onClick;
}
void TalkingChoiceItemUI::OnClickItem() { onClickEvent(this); }

// ---------------------------------------------------------------- the talk

void TalkingUI::SetData(const std::string& talk, Callback<> onEnd) {
  // Clear comes first, since it also empties completeHandler and would wipe the new one.
  Clear();
  completeHandler = onEnd;
  for (auto& [image, figure] : {std::pair(leftIllust, leftFigure), std::pair(rightIllust, rightFigure)})
    ShowSide(false, image, figure);
  choiceScrollViewGO->SetActive(false);
  lastClickedTime = Time::Real();
  Begin(talk);
  // The opening line passes the time limit, while the clock set above makes the next tap wait for
  // TalkInterval.
  OnClickNext(true);
}
void TalkingUI::Begin(const std::string& talk) {
  key = talk;
  state = NONE;
  index = 0;
  scriptList = TalkControl::Get(talk);
}
void TalkingUI::Clear() {
  state = NONE;
  id.clear();
  side.clear();
  completeHandler = {};
  for (auto& box : {std::exchange(prevBox, {}), std::exchange(currentBox, {})})
    if (box) box->Close();
}
void TalkingUI::Dispose() {
  Clear();
  MUIItem::Dispose();
}

void TalkingUI::OnClickNext(bool ignoreTimeLimit) {
  if (state == CHOICE) return;
  if (!ignoreTimeLimit) {
    // A tap too soon after the last accepted one is dropped and doesn't restart the clock, so
    // quick tapping still gets through once per interval.
    if (Time::Real() - lastClickedTime < TalkInterval) return;
    lastClickedTime = Time::Real();
  }
  while (index < scriptList.size() && scriptList[index].starts_with(MODEL_PREFIX)) ShowSpeaker(scriptList[index++]);
  if (index >= scriptList.size()) return End();
  if (scriptList[index].starts_with(CHOICE_PREFIX)) return ShowChoices();
  Say(scriptList[index++]);
}

void TalkingUI::End() {  // whoever waits for it may open the next talk
  // The handler is copied because Clear empties it. It runs after TalkControl::Close has given up
  // the lease, or a Show from within it would be refused.
  const Callback<> ended = completeHandler;
  Clear();
  TalkControl::Close();
  ended();
}

void TalkingUI::Say(const std::string& line) {
  state = TALK;
  // At most two boxes stay: the one before last closes, the last one shrinks to the side and the
  // new one takes its place.
  if (prevBox) prevBox->Close();
  prevBox = std::exchange(currentBox, {});
  if (prevBox) prevBox->Shirink(BesideSpeaker(shrunk * prevBox->RectTrans()->size.x));
  const auto& speaker = side == RIGHT ? rightFigure : leftFigure;
  // "M1" plays gesture 1; the fallback "NORMAL", or an empty motion, gives 0.
  speaker->Gesture(motion.starts_with('M') ? std::atoi(&motion[1]) : 0);
  motion.clear();  // for the first line alone
  currentBox = MUIManager::Spawn<TalkingBox>(talkingBoxContainer, true);
  if (currentBox) currentBox->SetData(id, line);
}

// In a container 1000 wide, a box of 600 shrinks to 360 and moves by (1000 - 360) / 2 = 320: to
// the left for a speaker on the right, otherwise to the right.
float TalkingUI::BesideSpeaker(float width) const {
  const float toEdge = (talkingBoxContainer->Get<Rect>()->size.x - width) / 2;
  return side == RIGHT ? -toEdge : toEdge;
}

void TalkingUI::ShowChoices() {
  state = CHOICE;
  choiceScrollViewGO->SetActive(true);
  const auto choices = choiceScrollViewGO->Get<Rect>();
  choices->pos.x = BesideSpeaker(choices->size.x);
  MUtilTransform::RecycleAllChildTransform(choiceContainer);
  // Takes the choices that follow one another. Lines after them are not reached, because picking
  // one replaces the whole script.
  for (; index < scriptList.size() && scriptList[index].starts_with(CHOICE_PREFIX); ++index)
    if (auto choice = MUIManager::Spawn<TalkingChoiceItemUI>(choiceContainer))
      choice->SetData(scriptList[index], {this, &TalkingUI::OnClickChoiceItem});
  ShowFrom(choiceContainer);
}
void TalkingUI::OnClickChoiceItem(Lease<TalkingChoiceItemUI> item) {
  choiceScrollViewGO->SetActive(false);
  Begin(item->talkKey);
  OnClickNext(false);
}

void TalkingUI::ShowSpeaker(const std::string& line) {
  state = MODEL;
  const std::string speaker = Piece(line, 0).substr(1);
  // The sound is for a change of speaker; a line that only changes the side or gesture of the same
  // one stays quiet.
  if (speaker != id) Sound::Play(TALK_SOUND + speaker);
  id = speaker;
  side = Piece(line, 1);
  motion = Piece(line, 2, "NORMAL");
  // With any other side the pictures stay as they are, while the name and gesture still apply to
  // the next line.
  if (side != LEFT && side != RIGHT) return;
  ShowSide(side == LEFT, leftIllust, leftFigure);
  ShowSide(side == RIGHT, rightIllust, rightFigure);
}
void TalkingUI::ShowSide(bool isShown, const Ref<Image>& image, const Ref<ModelViewerUI>& figure) const {
  const bool isMe = id == TalkingBox::USER;
  const std::string who = isMe ? DataControl::MyMinoData->preset->AvatarLookKey() : id;
  const std::string sprite = ConfigManager::ILLUST_PATH + who;
  // A picture without a size counts as missing, and the 3D figure takes its place. For the player
  // the picture is looked up by his avatar's look, but the figure is given the plain id.
  const bool isDrawn = isShown && Sprites::Size(sprite);
  if (isDrawn) image->sprite = sprite;
  image->object->SetActive(isDrawn);
  figure->object->SetActive(isShown && !isDrawn);
  if (isShown && !isDrawn) figure->SetData(id);
}
