#pragma once
// A dictionary that content files keep as the list of records in which its author wrote it:
//
//     "m_KeyValuePairList": [ {"Key": "Android", "Value": "Background"}, {"Key": "Desktop", "Value": "Text"} ]
//
// The first record of a key counts. For few keys: they are looked up one by one, in the order of the list.
#include "engine/objects/errors.h"
#include "engine/objects/type.h"

#include <algorithm>
#include <vector>

namespace Plumo {

template <class K, class V> struct SerializableKeyValuePair {
    static void Describe(engine::Type<SerializableKeyValuePair>& type) {
        type.Field("Key", &SerializableKeyValuePair::Key);
        type.Field("Value", &SerializableKeyValuePair::Value);
    }
    K Key{};
    V Value{};
};

template <class K, class V> class EditableSerializableDictionary {
public:
    using Pair = SerializableKeyValuePair<K, V>;
    static void Describe(engine::Type<EditableSerializableDictionary>& type) {
        type.Field("m_KeyValuePairList", &EditableSerializableDictionary::m_KeyValuePairList);
        type.template AfterRead<&EditableSerializableDictionary::DropRepeated>();
    }

    const std::vector<Pair>& Pairs() const { return m_KeyValuePairList; }
    const V* Find(const K& key) const {
        const auto found = std::ranges::find(m_KeyValuePairList, key, &Pair::Key);
        return found == m_KeyValuePairList.end() ? nullptr : &found->Value;
    }
    bool ContainsKey(const K& key) const { return Find(key) != nullptr; }
    void Add(K key, V value) { // ArgumentError for one that is there
        if (ContainsKey(key)) throw engine::ArgumentError("this key is there already");
        m_KeyValuePairList.push_back({std::move(key), std::move(value)});
    }
    void Clear() { m_KeyValuePairList.clear(); }

private:
    void DropRepeated() {
        for (Pair& pair : std::exchange(m_KeyValuePairList, {}))
            if (!ContainsKey(pair.Key)) m_KeyValuePairList.push_back(std::move(pair));
    }
    std::vector<Pair> m_KeyValuePairList;
};

} // namespace Plumo
