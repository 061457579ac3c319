#pragma once
// Opens the phone's mail program with an e-mail that is ready to be sent.
#include <string>

namespace Plumo::EmailManager {

void SendEmail(const std::string& receivers, const std::string& subject, const std::string& body,
               bool hasAttachment, const std::string& attachmentPath, const std::string& attachmentName,
               const std::string& attachmentMimeType, bool isHtml);

} // namespace Plumo::EmailManager
