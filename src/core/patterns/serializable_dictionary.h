#pragma once
// A dictionary that content files keep as the list of records in which its author wrote it:
//
//     "m_KeyValuePairList": [ {"Key": "Android", "Value": "Background"}, {"Key": "Desktop", "Value": "Text"} ]
//
// Of records with the same key the first one is used. For few keys: they are looked up one by one, in the order of
// the list.
#include "engine/objects/errors.h"
#include "engine/objects/scene_object.h"
#include "engine/objects/type.h"

#include <algorithm>
#include <map>
#include <string>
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
        type.template AfterRead<&EditableSerializableDictionary::RemoveDuplicates>();
    }

    const std::vector<Pair>& Pairs() const { return m_KeyValuePairList; }
    const V* Find(const K& key) const {
        const auto found = std::ranges::find(m_KeyValuePairList, key, &Pair::Key);
        return found == m_KeyValuePairList.end() ? nullptr : &found->Value;
    }
    bool ContainsKey(const K& key) const { return Find(key) != nullptr; }
    void Add(K key, V value) { // an existing key throws ArgumentError
        if (ContainsKey(key)) throw engine::ArgumentError("the key already exists");
        m_KeyValuePairList.push_back({std::move(key), std::move(value)});
    }
    V& operator[](const K& key) { // adds a missing key
        if (!ContainsKey(key)) m_KeyValuePairList.push_back({key, V()});
        return const_cast<V&>(*Find(key));
    }
    bool Remove(const K& key) {
        return std::erase_if(m_KeyValuePairList, [&](const Pair& pair) { return pair.Key == key; }) > 0;
    }
    size_t Count() const { return m_KeyValuePairList.size(); }
    void Clear() { m_KeyValuePairList.clear(); }

protected:
    std::vector<Pair> m_KeyValuePairList;

private:
    void RemoveDuplicates() {
        for (Pair& pair : std::exchange(m_KeyValuePairList, {}))
            if (!ContainsKey(pair.Key)) m_KeyValuePairList.push_back(std::move(pair));
    }
};

// Objects by name. An empty or repeated name gets its index in the list appended: "Door2".
class StringGameObjectDictionary final
    : public EditableSerializableDictionary<std::string, engine::Ref<engine::SceneObject>> {
public:
    static void Describe(engine::Type<StringGameObjectDictionary>& type) {
        type.Field("m_KeyValuePairList", &StringGameObjectDictionary::m_KeyValuePairList);
        type.AfterRead<&StringGameObjectDictionary::RenumberDuplicates>();
    }

private:
    void RenumberDuplicates() {
        int index = 0;
        for (Pair& pair : std::exchange(m_KeyValuePairList, {})) {
            if (pair.Key.empty() || ContainsKey(pair.Key)) pair.Key += std::to_string(index);
            Add(std::move(pair.Key), pair.Value);
            ++index;
        }
    }
};

// A list that content keeps as {"elements": [...]}.
template <class T> class SerializableList : public std::vector<T> {
public:
    static void Describe(engine::Type<SerializableList>& type) {
        type.Field("elements", &SerializableList::elements);
        type.template AfterRead<&SerializableList::OnAfterDeserialize>();
    }

private:
    void OnAfterDeserialize() { this->assign(elements.begin(), elements.end()); }
    std::vector<T> elements;
};

// A dictionary that content keeps as two lists, {"keys": ["A", "B"], "values": [1, 2]}. Different lengths throw.
template <class K, class V> class SerializableDictionary {
public:
    static void Describe(engine::Type<SerializableDictionary>& type) {
        type.Field("keys", &SerializableDictionary::keys);
        type.Field("values", &SerializableDictionary::values);
        type.template AfterRead<&SerializableDictionary::OnAfterDeserialize>();
    }
    std::map<K, V> m_Dictionary;

private:
    void OnAfterDeserialize() {
        m_Dictionary.clear();
        if (keys.size() != values.size())
            throw engine::InvalidOperation(
                "There are " + std::to_string(keys.size()) + " keys and " + std::to_string(values.size()) +
                " values after deserialization. Make sure that both key and value types are serializable.");
        for (size_t i = 0; i < keys.size(); ++i)
            if (!m_Dictionary.emplace(keys[i], values[i]).second)
                throw engine::ArgumentError("the key already exists");
    }
    std::vector<K> keys;
    std::vector<V> values;
};

} // namespace Plumo
