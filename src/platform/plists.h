#pragma once
// The elements of a property list (plist), as files for iOS have them:
//
//     PlistDictionary settings(document);                     <dict>
//     settings.Add("name", PlistString(document, "Tobik"));       <key>name</key><string>Tobik</string></dict>
//
// A new element is at the end of its document until it is added to another.
#include <pugixml.hpp>

#include <string>

namespace Plumo::Core::Platforms::iOS::Plists {

class PlistNode {
public:
    PlistNode(pugi::xml_document& document, const std::string& name);
    PlistNode(pugi::xml_document& document, pugi::xml_node element); // an existing element
    operator pugi::xml_node() const { return m_XmlElement; }
    std::string ToText() const;

protected:
    void AppendChild(pugi::xml_node element) { m_XmlElement.append_move(element); }
    pugi::xml_document* m_XmlDocument;
    pugi::xml_node m_XmlElement;
};

class PlistString : public PlistNode {
public:
    PlistString(pugi::xml_document& document, const std::string& value);
};

class PlistArray : public PlistNode {
public:
    explicit PlistArray(pugi::xml_document& document)
        : PlistNode(document, "array") {}
    void Add(const PlistNode& element) { AppendChild(element); }
};

class PlistDictionary : public PlistNode {
public:
    explicit PlistDictionary(pugi::xml_document& document)
        : PlistNode(document, "dict") {}
    using PlistNode::PlistNode;
    void Add(const std::string& key, const PlistNode& value);
    bool Contains(const std::string& key) const; // here or in a dictionary below
};

} // namespace Plumo::Core::Platforms::iOS::Plists
