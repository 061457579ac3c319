/*
 * Builds property lists directly inside a pugixml document. A node is only a handle to an element
 * that the document owns, so the document must outlive it.
 */
#include "platform/plists.h"

#include "core/documents/xml_text.h"
#include "engine/objects/errors.h"

namespace Plumo::Core::Platforms::iOS::Plists {

PlistNode::PlistNode(pugi::xml_document& document, const std::string& name)
    : PlistNode(document, document.append_child(name.c_str())) {}

PlistNode::PlistNode(pugi::xml_document& document, pugi::xml_node element)
    : m_XmlDocument(&document)
    , m_XmlElement(element) {
    // pugixml silently ignores changes to an empty handle, so without this check later additions
    // would be lost unnoticed.
    if (!element) throw engine::ArgumentNull("element");
}

std::string PlistNode::ToText() const { return XmlText(m_XmlElement, "", pugi::format_raw); }

PlistString::PlistString(pugi::xml_document& document, const std::string& value)
    : PlistNode(document, "string") {
    m_XmlElement.text().set(value.c_str());
}

void PlistDictionary::Add(const std::string& key, const PlistNode& value) {
    // The key goes in first, because a plist pairs it with the element that follows. A key that is
    // already there gets a second entry.
    m_XmlElement.append_child("key").text().set(key.c_str());
    AppendChild(value);
}

bool PlistDictionary::Contains(const std::string& key) const {
    return bool(m_XmlElement.find_node([&](pugi::xml_node node) {
        return std::string_view(node.name()) == "key" && node.text().get() == key;
    }));
}

} // namespace Plumo::Core::Platforms::iOS::Plists
