/*
 * Keeps names and bars above characters up to date. A signboard follows the user record of a
 * player but takes a monster's name once from the locale. The cast gauge fills by a tween and
 * returns itself to the pool at the end, while the life bar is redrawn whenever its values are
 * set. Signboard and cast gauge are pooled, so their OnRecycle must let go of record and tween.
 */
#include "game/character/actors/overlays.h"

#include "game/character/actors/character.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"

constinit Lease<Character> HPGauge::aimedAt;

// ---------------------------------------------------------------- the name

void CharacterSignboard::SetData(const Lease<Character>& character) {
  // Drops the record of whoever had this signboard before, or his changes would still write here.
  Clear();
  object->SetLocalPos({0, character->height, 0});
  const CharacterData& data = *character->characterData;
  if (data.type == SIMULATE_TYPE::MONSTER || data.type == SIMULATE_TYPE::BOSS) {
    tf_name->text = MLocaleManager::Get(data.key);
    return tf_name->object->SetActive(true);
  }
  _userInfoData = UserControl::GetUserInfoData(data.id);
  _userInfoData->SubscribeOnlyOne({this, &CharacterSignboard::UserInfoDataChangeHandler});
  // A record that is already filled is shown now; otherwise the name stays hidden until the
  // handler is called.
  if (_userInfoData->IsSet()) UserInfoDataChangeHandler(*_userInfoData, {});
}

void CharacterSignboard::UserInfoDataChangeHandler(UserInfoData& user, const Events&) {
  tf_name->text = user.name;
  tf_name->object->SetActive(user.IsSet());
  guildGO->SetActive(user.IsSet() && !user.guild.empty());
  if (guildGO->Active()) ShowGuild(user);
}
void CharacterSignboard::ShowGuild(const UserInfoData& user) {
  tf_guildName->text = user.guild;
  MUtilTransform::RecycleAllChildTransform(flagContainer);
  if (!user.flag.empty()) MObjectPool::Spawn("Prefab/Flag/" + user.flag, flagContainer, true);
}

void CharacterSignboard::Clear() {
  if (const auto user = std::exchange(_userInfoData, nullptr))
    user->Unsubscribe({this, &CharacterSignboard::UserInfoDataChangeHandler});
  tf_name->object->SetActive(false);
  guildGO->SetActive(false);
}

// ---------------------------------------------------------------- bars

void CastGauge::SetData(float height) {
  bg->size = bgSize;
  sprite->size = {0, barSize.y};
  object->SetLocalPos({0, height, 0});
}
void CastGauge::Play(float duration, Callback<> onComplete) {
  // Two tweens at once would both drive the width.
  if (_gaugeTween) _gaugeTween->Kill();
  _gaugeTween = To(sprite, &Rect::size, barSize,
                   {.seconds = duration, .ease = Ease::linear, .done = [self = Lease<CastGauge>(this), onComplete] {
                      // The callback may itself recycle the gauge, so the lease is checked before
                      // Stop.
                      onComplete();
                      if (self) self->Stop();
                    }});
}
void CastGauge::Stop() { MObjectPool::Recycle(Lease<CastGauge>(this)); }
void CastGauge::OnRecycle() {
  if (auto tween = std::exchange(_gaugeTween, nullptr)) tween->Kill();
}

void HPGauge::SetData(TYPE, float height, float newSize) {
  // Undoes the object's scale: a width of 2 in the world at scale 0.5 becomes 4 here.
  size = newSize / object->Scale().x;
  bg->size = {size, thickness};
  object->SetLocalPos({0, height, 0});
}
void HPGauge::SetValue(int maxHP, int hp) {
  _maxHP = maxHP;
  _hp = hp;
  Refresh();
}
void HPGauge::SetHP(int hp) { SetValue(_maxHP, hp); }
void HPGauge::Refresh() {
  // Zero maxHP gives an empty bar instead of a division by zero; 30 of 120 fills a quarter.
  const float share = _maxHP ? static_cast<float>(_hp) / static_cast<float>(_maxHP) : 0;
  sprite->size = {share * size, thickness};
}
void HPGauge::EachFrame() {
  constexpr double between = 1;  // seconds: from one foe to the next no name flashes up
  const bool isAimedAt = aimedAt && aimedAt->moveTrans == object->Parent();
  // Pushed on each frame while another is aimed at, so the name returns one second after that
  // ends.
  if (aimedAt && !isAimedAt) nameless = Time::Real() + between;
  name->object->SetActive(isAimedAt || Time::Real() >= nameless);
}
