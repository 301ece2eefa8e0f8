// The platform server's functions, one call each.
#pragma once
#include "lib/net/platform/tarn_https_object.h"

namespace M {

// All calls share the one queue of TarnHttpsObject, so they are posted one after another. The
// returned id comes back as the response's first argument and is also the key for getError.
struct TarnUtillManager {  // each returns the request's id
  using Response = TarnHttpsObject::ResponseDelegate;
  static int requestHollin_CryptTest(Response), requestHollin_GetCurentTime(Response);
  static int requestHollin_GetMailList(Response, const std::string& userId, int listCnt, int page);
  static int requestHollin_SendMail(Response, const std::string& senderName, const std::string& recieverId,
                                    const std::string& message);
  static int requestHollin_ConfirmMail(Response, const std::string& strMailId, bool isDel);
};

}
