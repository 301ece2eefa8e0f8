// Every text the player sees, looked up by key in the language the player chose.
#pragma once
#include <optional>

#include "engine/app/object.h"

namespace M {

struct Sheet;
struct Text;
struct Image;

class MLocaleManager {
 public:
  static constexpr std::string_view LANGUAGE = "L_";  // with an upper-case code behind it: the name of a language
  static void Init();                                 // binds the sheet of texts and the language; once a process
  static std::string Get(const std::string& id);      // the key itself when it has no text
  static std::optional<std::string> GetOrNull(const std::string& id);
  static std::string ISOCode();
  static void SetISOCode(const std::string& code);  // one without texts changes nothing
  static std::string ISOCodeFromSystemLanguage(), ISOCodeFromRegion();
  static void SetData(std::string_view jsonData);
  static void Refresh();

  static Event<> OnRefreshText, OnRefreshScreen;  // first the bound texts, then whole screens

 private:
  static bool HasColumn(std::string_view code);
  static const Sheet* sheet;
  static std::string isoCode;
};

struct MLocaleConnect : Component {  // binds the text or the image beside it to a key
  enum TYPE : int { TEXT, IMAGE } type = TEXT;
  std::string key;
  Ref<Text> text;
  Ref<Image> image;
  void Created() override, Destroyed() override;
  void SetData();
  NAMES(TYPE, TEXT, IMAGE)
  FIELDS(MLocaleConnect, Component, type, key)
};

}
