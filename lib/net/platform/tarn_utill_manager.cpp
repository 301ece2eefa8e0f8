/*
 * Packs the arguments of each server function into a JSON text and queues it with TarnHttpsObject
 * under the function's name. The id of the queued request goes back to the caller, and the answer
 * reaches the response unparsed.
 */
#include "lib/net/platform/tarn_utill_manager.h"

#include <boost/json/serialize.hpp>

namespace M {

namespace {

int Ask(const char* function, const boost::json::object& request, TarnUtillManager::Response response) {
  return TarnHttpsObject::addRequest(function, boost::json::serialize(request), std::move(response));
}

}

// Boost.JSON would write the fraction with an exponent, as 1.2341234E3, so this request is given
// as finished text.
int TarnUtillManager::requestHollin_CryptTest(Response response) {  // with a fraction that is written plainly
  return TarnHttpsObject::addRequest("cryptTest", R"({"testStr":"Test","testInt":1234,"testDouble":1234.1234})",
                                     std::move(response));
}
int TarnUtillManager::requestHollin_GetCurentTime(Response response) {
  return Ask("getCurrentTime", {{"currentTime", 0}}, std::move(response));
}
int TarnUtillManager::requestHollin_GetMailList(Response response, const std::string& userId, int listCnt, int page) {
  return Ask("getMailList", {{"userId", userId}, {"listCount", listCnt}, {"page", page}}, std::move(response));
}
int TarnUtillManager::requestHollin_SendMail(Response response, const std::string& senderName,
                                             const std::string& recieverId, const std::string& message) {
  // The item is a string that holds JSON, not a nested object, so its quotes go out escaped. Every
  // mail sent here carries the same 30 coin and 10 cash.
  return Ask("sendMail",
             {{"senderName", senderName},
              {"recieverId", recieverId},
              {"message", message},
              {"item", R"({"coin":30,"cash":10})"}},
             std::move(response));
}
int TarnUtillManager::requestHollin_ConfirmMail(Response response, const std::string& strMailId, bool isDel) {
  return Ask("confirmMail", {{"mailId", strMailId}, {"isDel", isDel}}, std::move(response));
}

}
