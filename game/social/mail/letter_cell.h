// A letter in a list, of whichever kind.
#pragma once
#include "game/game.h"
#include "game/social/people/social_control.h"
#include "lib/ui/mui_item.h"

struct MailAssetData;
struct MailData;

struct Letter {
  MESSAGE_TYPE type = MESSAGE_TYPE::MAIL;
  Ptr<MailData> mail;
  Ptr<MailAssetData> toAll = {};  // in place of it: one to everybody
};

struct LetterCell : MUIItem {
  static std::string TemplateOf(const std::pair<std::string, Letter>&);
  virtual void SetData(const std::string& id, const Letter&) = 0;
  virtual void ShowTimeLeft() = 0;                  // each second
  virtual bool IsWaiting() const { return false; }  // it can't be taken yet
  virtual bool IsOver() const = 0;
  FIELDS(LetterCell, MUIItem)
};
