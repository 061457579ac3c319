/*
 * Fetches the banner for the current language and puts it on the hub's header. The request builds
 * the address, keeps it in a static string and starts the download; the header component reads
 * that string later and needs no reference to the request.
 */
#include "other_games/hub/hub_header.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"

namespace Plumo::PlumoNetwork {

REGISTER_TYPE(UIMorePlumoHeader)

void LocalizedHeaderRequest::Init() {
    ILocalizationService::LocaleUpdated.Replace(this, &LocalizedHeaderRequest::OnLocaleUpdated);
    CacheHeader();
}

void LocalizedHeaderRequest::CacheHeader() {
    const std::string& folder = PlumoNetworkCreativesConfiguration::HubUIAssetPath();
    // Without a folder the previous address stays as it is.
    if (folder.empty()) return;
    const auto* service = CoreServices::Get<ILocalizationService>();
    const auto locale = service ? service->GetLocale() : nullptr;
    // A language tag "fr" gives a name ending in "_FR.png"; without a service or locale it is
    // "_EN.png". The folder is joined without a separator.
    m_HeaderUrl = folder + Format(HEADER_FILE_NAME, locale ? ToUpper(locale->GetLanguage().GetTag()) : "EN");
    PlumoNetworkContentProvider::Download({m_HeaderUrl}, {}, false);
}

void UIMorePlumoHeader::Describe(engine::Type<UIMorePlumoHeader>& type) {
    type.Inherits<Component>();
    type.Field("m_HeaderImage", &UIMorePlumoHeader::m_HeaderImage);
}

void UIMorePlumoHeader::ToggleUI(bool isShown) {
    if (m_HeaderImage) m_HeaderImage->SetEnabled(isShown);
}

void UIMorePlumoHeader::SetLocalizedHeader() {
    const std::string& address = LocalizedHeaderRequest::HeaderRemoteURL();
    if (m_HeaderImage && !address.empty())
        m_HeaderImage->SetTexture(PlumoNetworkContentProvider::GetTextureForRemoteURI(address));
}

} // namespace Plumo::PlumoNetwork
