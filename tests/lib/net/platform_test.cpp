/*
 * Tests the requests to the platform service and the cipher that wraps them. The cipher is held
 * against fixed results. For the requests, Serve plays the service: it decrypts what was sent,
 * notes it in asked and answers with an envelope or with a failure chosen by the function's name.
 * What the client makes of the answer reaches hear, which notes it in answers.
 */
#include <gmock/gmock.h>

#include <numeric>

#include "lib/net/platform/tarn_crypt.h"
#include "lib/net/platform/tarn_utill_manager.h"
#include "tests/frames.h"
#include "tests/peer.h"

namespace M {

namespace {

constexpr const char* key = "12345";

// Gives the bytes 0 to 31 in order, a fixed block that makes the cipher's results repeatable.
Rijndael::Block Counting() {
  Rijndael::Block block;
  std::iota(block.begin(), block.end(), uint8_t{0});
  return block;
}

struct Platform : testing::Test {
  Platform() {
    TarnHttpsObject::requestTermTime = 0.1f;
    TarnHttpsObject::setHollinService(peer.Url(), "island", key);
  }
  ~Platform() override {
    // Both settings outlive the fixture, so open requests are ended and the platform check is
    // switched off again for the next test.
    TarnHttpsObject::Dispose();
    TarnHttpsObject::setCheckApply(false);
  }

  void Serve(Peer::Line& line) {
    const std::string head = line.ReadTo("\r\n\r\n");
    // Skips the 16 characters of "Content-Length: " to reach the number; the body is then read to
    // exactly that length.
    const size_t length = std::stoul(head.substr(head.find("Content-Length: ") + 16));
    const std::string body = line.Read(length);
    // Takes the text from after "name=" up to the next "&". For the last field find gives npos,
    // and substr then stops at the end of the body. The field has to be present.
    const auto field = [&](const std::string& name) {
      const size_t from = body.find(name + "=") + name.size() + 1;
      return body.substr(from, body.find('&', from) - from);
    };
    const std::string function = field("function");
    asked.push_back(function + field("length") + " " + TarnCrypt::AESDecrypt256(field("data"), key));
    // An answer that is no envelope and a 404 make the client report errors. The phrase "Gone"
    // differs from the "NotFound" expected later, so the message cannot be taken from the status
    // line.
    const std::string answer = function == "confirmMail" ? "no envelope" : TarnCrypt::AESEncrypt256("{}", key);
    line.Write("HTTP/1.1 " + std::string(function == "sendMail" ? "404 Gone" : "200 OK") +
               "\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.size()) + "\r\n\r\n" + answer);
  }

  List<std::string> asked, answers;
  Peer peer{[this](Peer::Line& line) { Serve(line); }};
  TarnUtillManager::Response hear = [this](int id, const std::optional<std::string>& answer) {
    const auto error = TarnHttpsObject::getError(id);
    answers.push_back(answer ? *answer : std::to_string(error->reqStatusCode) + " " + error->msg);
  };
};

}

TEST(PlatformCipher, HasTheServersForm) {
  const Rijndael rijndael(Counting());
  const Rijndael::Block cipher = rijndael.Encrypt({});
  std::string hex;
  for (int byte : cipher) {
    // High half first: the byte 0x1b becomes "1" and then "b".
    hex += "0123456789abcdef"[byte >> 4];
    hex += "0123456789abcdef"[byte & 15];
  }
  EXPECT_EQ(hex, "1be9f84767b4c5e66a08e3c9addecda80d6943519ee7370fb30138ff0aaf03e8");
  EXPECT_EQ(rijndael.Decrypt(cipher), Rijndael::Block{});

  const std::string text = R"({"currentTime":0})";
  std::string envelope = TarnCrypt::AESEncrypt256(text, key, Counting());
  EXPECT_EQ(envelope,
            "lnsipzhjCShKuFo+ElBZ/Ydf3oEf4YhAGEOOAtlA72kAAQIDBAUGBwgJCgsMDQ4PEBESExQVFhcYGRobHB0eH/vg3/"
            "rWglCeEAqVPCbLHzl8DDyAWeUjj4KziLwhIn7e");
  EXPECT_EQ(TarnCrypt::AESDecrypt256(envelope, key), text);
  // At 100 bytes the text fills three blocks of 32 and runs 4 bytes into a fourth.
  const std::string longer(100, 'x');
  EXPECT_EQ(TarnCrypt::AESDecrypt256(TarnCrypt::AESEncrypt256(longer, key), key), longer);
  EXPECT_THROW(TarnCrypt::AESDecrypt256(envelope, "other"), Error);
  // "A" is itself a Base64 character, so the envelope can still be decoded and the damage must be
  // noticed in its contents.
  envelope[3] = 'A';
  EXPECT_THROW(TarnCrypt::AESDecrypt256(envelope, key), Error);
}

TEST_F(Platform, AnswersInOrderOrSaysWhyNot) {
  TarnUtillManager::requestHollin_CryptTest(hear);
  TarnUtillManager::requestHollin_GetCurentTime(hear);
  // The length sent counts characters and not bytes: the two Korean letters add 2 to the 39
  // expected below, though they take 6 bytes in UTF-8.
  TarnUtillManager::requestHollin_GetMailList(hear, "민아", 10, 1);
  TarnUtillManager::requestHollin_SendMail(hear, "me", "you", "\"hi\"");
  TarnUtillManager::requestHollin_ConfirmMail(hear, "m1", true);
  std::string told;
  LogTo([&](Level, std::string_view line) { told.append(line) += '\n'; });
  EXPECT_TRUE(WaitFor([&] { return answers.size() == 5; }));
  LogTo({});
  EXPECT_THAT(told, testing::HasSubstr("Exception : NotFound\n"));
  EXPECT_THAT(answers, testing::ElementsAre("{}", "{}", "{}", "404 NotFound", "200 no Base64"));
  EXPECT_THAT(
      asked,
      testing::ElementsAre(
          R"(cryptTest56 {"testStr":"Test","testInt":1234,"testDouble":1234.1234})",
          R"(getCurrentTime17 {"currentTime":0})", R"(getMailList39 {"userId":"민아","listCount":10,"page":1})",
          R"(sendMail92 {"senderName":"me","recieverId":"you","message":"\"hi\"","item":"{\"coin\":30,\"cash\":10}"})",
          R"(confirmMail28 {"mailId":"m1","isDel":true})"));
}

TEST_F(Platform, TellsWhereTheGameRuns) {
  TarnHttpsObject::setCheckApply(true);
  TarnHttpsObject::addRequest("f", "{}", hear);
  // The platform's entry is put in front of the fields given, with a comma only when there are
  // any.
  TarnHttpsObject::addRequest("f", R"({"a":1})", hear);
  EXPECT_TRUE(WaitFor([&] { return answers.size() == 2; }));
  EXPECT_THAT(asked[0], testing::EndsWith(R"( {"platform":{"index":0,"hashKey":"","version":"1.0.0.0"}})"));
  EXPECT_THAT(asked[1], testing::EndsWith(R"(,"a":1})"));
}

TEST_F(Platform, IsNotAskedWithoutAnAddress) {
  // Without an address the request still ends in hear, with an error, and the peer is not asked.
  TarnHttpsObject::setHollinService("", "island", key);
  TarnUtillManager::requestHollin_GetCurentTime(hear);
  EXPECT_TRUE(WaitFor([&] { return answers.size() == 1; }));
  EXPECT_THAT(answers, testing::ElementsAre("200 request error : response == null"));
  EXPECT_TRUE(asked.empty());
}

}
