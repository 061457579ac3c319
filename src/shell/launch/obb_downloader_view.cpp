/*
 * Leads the user through the storage permission by a chain of callbacks and then loads the
 * targeted scene. A permission request answers through OnRequestPermissionsResult, which asks for
 * the next one or ends in CheckPermissions. If something is still missing, an alert opens, and
 * confirming it starts another round or quits. The scene is not loaded from this chain:
 * CheckPermissions raises a flag, and OnLateFrame waits for the flag and the permission together.
 */
#include "shell/launch/obb_downloader_view.h"

#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "services/saving/save_manager.h"

namespace Plumo {

REGISTER_TYPE(OBBDownloaderView)

namespace {

// Confirm comes last because it has a default, so a row may leave it out.
struct Texts {
    std::string_view Language, Title, CannotRun, GoToSettings, NeedsStorage, Confirm = "OK";
};

// The first row is also the fallback for other languages. GoToSettings is appended directly to
// CannotRun, so it brings its own leading space where the language needs one.
constexpr Texts STRINGS[] = {
    {"en", "Not All Required Permissions Are Enabled",
     "The application cannot run without the necessary permissions enabled.",
     " Please go to the application settings on your device and enable these permissions.",
     "This app needs the storage permission."},
    {"fr", "Toutes les autorisations requises ne sont pas activées",
     "L'application ne peut fonctionner si les autorisations requises ne sont pas activées.",
     " Veuillez vous rendre dans les paramètres de l'application de votre appareil et activer ces "
     "autorisations.",
     "Cette application a besoin de l'autorisation de stockage."},
    {"es", "No están activados todos los permisos requeridos",
     "La aplicación no puede funcionar si los permisos necesarios no están activados.",
     " Ve a los ajustes de la aplicación en tu dispositivo y activa estos permisos.",
     "Esta aplicación necesita el permiso de almacenamiento."},
    {"pt", "Faltam algumas permissões necessárias",
     "O aplicativo não pode funcionar sem as permissões necessárias ativadas.",
     " Acesse as configurações do aplicativo no seu dispositivo e ative essas permissões.",
     "Este aplicativo precisa da permissão de armazenamento."},
    {"zh", "还有必要的许可未启动。", "如果未启用必要的权限，应用程序将无法运行。",
     "请前往设备上的应用程序设置，启用这些权限。", "此应用程序需要存储权限。", "确定"},
    {"zh-Hant", "並非所有所需權限都已啟用", "若未啟用必要的權限，應用程式將無法執行。",
     "請前往裝置上的應用程式設定，啟用這些權限。", "此應用程式需要儲存空間權限。"},
    {"it", "Non tutte le autorizzazioni richieste sono abilitate",
     "L'applicazione non può funzionare se le autorizzazioni necessarie non sono abilitate.",
     " Vai alle impostazioni dell'applicazione sul tuo dispositivo e abilita queste autorizzazioni.",
     "Questa app ha bisogno dell'autorizzazione per l'archiviazione."},
    {"de", "Nicht alle erforderlichen Berechtigungen wurden aktiviert",
     "Ohne die Aktivierung der erforderlichen Berechtigungen kann diese Applikation nicht benutzt werden.",
     " Bitte überprüfe die Einstellungen der Applikation auf deinem Gerät und aktiviere diese "
     "Berechtigungen.",
     "Diese App benötigt die Speicherberechtigung."},
    {"ru", "Включены не все необходимые разрешения",
     "Приложение не может работать без необходимых разрешений.",
     " Откройте настройки приложения на вашем устройстве и включите эти разрешения.",
     "Этому приложению требуется доступ к памяти устройства."},
    {"tr", "Gereken Tüm İzinler Etkinleştirilmedi", "Gerekli izinler etkinleştirilmeden uygulama çalışamaz.",
     " Lütfen cihazınızdaki uygulama ayarlarına gidin ve bu izinleri etkinleştirin.",
     "Bu uygulamanın depolama iznine ihtiyacı var."},
    {"sv", "Alla nödvändiga behörigheter är inte aktiverade",
     "Appen kan inte köras om inte de nödvändiga behörigheterna är aktiverade.",
     " Gå till appens inställningar på din enhet och aktivera behörigheterna.",
     "Appen behöver behörighet till lagringen."},
    {"nl", "Niet alle vereiste toestemmingen zijn ingeschakeld",
     "De app werkt niet als de vereiste toestemmingen niet zijn ingeschakeld.",
     " Ga naar de instellingen van de app op je apparaat en schakel deze toestemmingen in.",
     "Deze app heeft toestemming nodig voor de opslag."},
};

// Takes the part before the first underscore as the language: "fr_CA" gives "fr". A language
// without a row gets the English texts.
const Texts& TextsInDeviceLanguage() {
    const std::string& locale = engine::Device::Profile().Locale; // "zh_TW", "zh_CN_#Hans"
    std::string_view language = std::string_view(locale).substr(0, locale.find('_'));
    // The script decides before the region. "zh_TW" becomes "zh-Hant", but "zh_HK_#Hans" stays
    // "zh" because it names the simplified script.
    if (language == "zh" && locale.find("Hans") == locale.npos)
        for (const char* marker : {"Hant", "_TW", "_HK", "_MO"})
            if (locale.find(marker) != locale.npos) language = "zh-Hant";
    for (const Texts& texts : STRINGS)
        if (texts.Language == language) return texts;
    return STRINGS[0];
}

} // namespace

void OBBDownloaderView::Describe(engine::Type<OBBDownloaderView>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_TargetedView", &OBBDownloaderView::m_TargetedView);
    type.Field("m_UseAPKExpansionFiles", &OBBDownloaderView::m_UseAPKExpansionFiles);
    // RequestNextPermission passes this name as text, so both must be changed together.
    type.Method("OnRequestPermissionsResult", &OBBDownloaderView::OnRequestPermissionsResult);
    type.Method("OnNativePopupCancel", &OBBDownloaderView::OnNativePopupCancel);
    type.Method("OnNativePopupOtherButton", &OBBDownloaderView::OnNativePopupOtherButton);
}

void OBBDownloaderView::OnCreate() {
    // The object outlives the change of scene and is destroyed explicitly in OnLateFrame.
    Owner().Persist();
    if (m_UseAPKExpansionFiles) return CheckPermissions();
    // The saved value means "still to be explained", so it is negated here; a missing entry counts
    // as not explained.
    const bool isExplained = !SaveManager::Instance().Load(INITIAL_EXPLANATION_KEY, true);
    if (!isExplained && !Permissions::AreRequiredPermissionsGranted()) return ShowPopup();
    // No introduction is needed on this path, so a refusal leads straight to the alert about the
    // settings, and confirming that one quits. If the permission is already granted,
    // RequestPermissions asks nothing and goes on to the check.
    m_AskedPermissionsTwice = true;
    RequestPermissions();
}

void OBBDownloaderView::RequestPermissions() {
    m_NextPermission = 0;
    RequestNextPermission();
}

// The index moves on before the answer arrives. With one permission in the list, the first call
// requests entry 0 and the answer's call finds index 1, the end of the list, whether the request
// was granted or refused.
void OBBDownloaderView::RequestNextPermission() {
    if (m_NextPermission == ListOfRequiredPermissions.size() || Permissions::AreRequiredPermissionsGranted())
        return CheckPermissions();
    Permissions::RequestPermission(ListOfRequiredPermissions[m_NextPermission++], Name(),
                                   "OnRequestPermissionsResult");
}

void OBBDownloaderView::CheckPermissions() {
    // Raised even when the permission is missing, so that OnLateFrame keeps watching while the
    // alert is open.
    m_AllPermissionPromptsAsked = true;
    if (!Permissions::AreRequiredPermissionsGranted()) ShowPopup();
}

void OBBDownloaderView::ShowPopup() {
    const Texts& texts = TextsInDeviceLanguage();
    // Before the last attempt the message says why the storage is needed; after it, the message
    // points to the device's settings, as asking again is over.
    const std::string message = m_AskedPermissionsTwice
                                    ? std::string(texts.CannotRun).append(texts.GoToSettings)
                                    : std::string(texts.CannotRun).append("\n\n").append(texts.NeedsStorage);
    Utils::ShowNativePopup(std::string(texts.Title), message, std::string(texts.Confirm), {}, &Owner());
}

// On a fresh install that begins with the explanation, the first confirmation saves that it was
// read and asks. After a refusal, the second one sets m_AskedPermissionsTwice and asks again.
// After another refusal, the third one quits. The saved value is tested first, so confirming the
// explanation can't be taken for a confirmed refusal.
void OBBDownloaderView::OnNativePopupCancel(std::string) {
    SaveManager& saved = SaveManager::Instance();
    if (saved.Load(INITIAL_EXPLANATION_KEY, true))
        saved.Save(INITIAL_EXPLANATION_KEY, false);
    else if (m_AskedPermissionsTwice)
        return engine::Runtime::Quit();
    else
        m_AskedPermissionsTwice = true;
    RequestPermissions();
}

// Also continues when the permission is given in the device's settings while an alert is open.
void OBBDownloaderView::OnLateFrame() {
    if (!m_AllPermissionPromptsAsked || !Permissions::AreRequiredPermissionsGranted()) return;
    // Cleared before loading, so a further late frame before the object is gone can't load the
    // scene a second time.
    m_AllPermissionPromptsAsked = false;
    engine::Scenes::Load(m_TargetedView, engine::eSceneMode::SINGLE);
    engine::Destroy(&Owner());
}

} // namespace Plumo
