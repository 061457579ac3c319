#include "platform/plists.h"

#include "engine/objects/errors.h"

#include <sstream>

namespace Plumo::Core::Platforms::iOS::Plists {

PlistNode::PlistNode(pugi::xml_document& document, const std::string& name)
    : PlistNode(document, document.append_child(name.c_str())) {}

PlistNode::PlistNode(pugi::xml_document& document, pugi::xml_node element)
    : m_XmlDocument(&document)
    , m_XmlElement(element) {
    if (!element) throw engine::ArgumentNull("element");
}

std::string PlistNode::ToText() const {
    std::ostringstream text;
    m_XmlElement.print(text, "", pugi::format_raw);
    return text.str();
}

PlistString::PlistString(pugi::xml_document& document, const std::string& value)
    : PlistNode(document, "string") {
    m_XmlElement.text().set(value.c_str());
}

void PlistDictionary::Add(const std::string& key, const PlistNode& value) {
    m_XmlElement.append_child("key").text().set(key.c_str());
    Take(value);
}

bool PlistDictionary::Contains(const std::string& key) const {
    return bool(m_XmlElement.find_node([&](pugi::xml_node node) {
        return std::string_view(node.name()) == "key" && node.text().get() == key;
    }));
}

} // namespace Plumo::Core::Platforms::iOS::Plists
