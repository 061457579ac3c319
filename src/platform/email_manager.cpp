/*
 * Hands an e-mail to the phone's sharing class through one platform call; nothing is checked or
 * changed on the way, and no result is returned.
 */
#include "platform/email_manager.h"

#include "engine/host/platform_calls.h"

void Plumo::EmailManager::SendEmail(const std::string& receivers, const std::string& subject,
                                    const std::string& body, bool hasAttachment,
                                    const std::string& attachmentPath, const std::string& attachmentName,
                                    const std::string& attachmentMimeType, bool isHtml) {
    // The arguments go over by position, so their order and types must match what the platform
    // method expects.
    engine::CallPlatform("com.plumo.sharing.SharingManager", "SendEmail",
                         {receivers, subject, body, hasAttachment, attachmentPath, attachmentName,
                          attachmentMimeType, isHtml});
}
