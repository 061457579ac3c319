#pragma once
#include <pugixml.hpp>

#include <string>

namespace Plumo {

// pugixml can write into a stream only of the C++ library that it was built with, which isn't a phone's.
inline std::string XmlText(const pugi::xml_node& node, const char* indent, unsigned flags) {
    struct : pugi::xml_writer {
        std::string Text;
        void write(const void* data, size_t size) override {
            Text.append(static_cast<const char*>(data), size);
        }
    } writer;
    node.print(writer, indent, flags);
    return writer.Text;
}

} // namespace Plumo
