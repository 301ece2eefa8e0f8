/*
 * Enters the world once and then holds two things against the evening: nothing was complained of,
 * and none of the gathered keys and tokens stands in what was written to stderr. The secrets come
 * from the running game, its settings and the device's file, so they are read while the evening is
 * still there.
 */
#include <gmock/gmock.h>

#include <boost/json.hpp>
#include <fstream>
#include <iterator>

#include "lib/account/auth_control.h"
#include "lib/app/property.h"
#include "lib/net/server_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Whatever opens a door, by the name of what it opens.
Dict<std::string, std::string> Secrets(const std::filesystem::path& device) {
  Dict<std::string, std::string> secrets{{"identity", AuthControl::FirebaseToken},
                                         {"session", ServerControl::UserSession()}};
  auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
  for (const char* key : {"assetDataSecretKey", "networkSecureKey"})
    secrets[key] = settings.GetString(key).value_or("");
  std::ifstream file(device / "secrets");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  // The value of signedIn is itself JSON in a string, hence the two parses.
  const auto account = boost::json::parse(boost::json::parse(text).at("signedIn").as_string());
  secrets["account"] = account.at("refreshToken").as_string();
  return secrets;
}

TEST(Log, HasNothingToComplainOfAndKeepsSecrets) {
  // Before the evening, so that what the start writes is caught as well.
  testing::internal::CaptureStderr();
  Evening evening;
  evening.EnterWorld();
  EXPECT_TRUE(Driver::Until([] { return Driver::Shown("GameMenuUI/bt_map"); }, 40));
  Driver::Frames(120);
  evening.Picture("island");  // what is missing is missed when it's drawn
  const auto secrets = Secrets(evening.folder / "device");
  const std::string log = testing::internal::GetCapturedStderr();

  EXPECT_THAT(evening.Complaints(), testing::IsEmpty());
  EXPECT_THAT(log, testing::HasSubstr("logged in as"));
  for (auto& [name, secret] : secrets) {
    // An empty string is found in every log, so a secret that wasn't filled in is named here.
    EXPECT_FALSE(secret.empty()) << name;
    EXPECT_THAT(log, testing::Not(testing::HasSubstr(secret))) << name;
  }
}

}
