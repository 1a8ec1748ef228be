#pragma once

#include <cstdint>

// The hash of a key: its own Hash(), or its number. A negative number is taken as unsigned.
template <typename K>
struct DefaultHasher {
    static uint32_t Hash(const K& key) {
        if constexpr (requires { key.Hash(); })
            return key.Hash();
        else
            return static_cast<uint32_t>(key);
    }
};
template <typename K>
using ValueHasher = DefaultHasher<K>;

// Hash table with a fixed number of buckets. A walk goes bucket by bucket, and inside one in the
// order of insertion; files are written in this order, so the bucket count is part of their format.
template <typename K, typename V, typename Hasher = DefaultHasher<K>>
class TVHashTable {
public:
    struct Entry {
        K key;
        V value;
        uint32_t hash;
        Entry* next;
    };

    explicit TVHashTable(int bucketCount = 50)
        : buckets_(new Entry*[static_cast<unsigned>(bucketCount)]()),
          bucketCount_(static_cast<uint32_t>(bucketCount)) {}
    TVHashTable(const TVHashTable&) = delete;
    TVHashTable& operator=(const TVHashTable&) = delete;
    ~TVHashTable() {
        Clear();
        delete[] buckets_;
    }

    int Count() const { return count_; }

    // Null when absent.
    V* Find(const K& key) {
        Entry* entry = *Place(key, Hasher::Hash(key));
        return entry ? &entry->value : nullptr;
    }
    const V* Find(const K& key) const { return const_cast<TVHashTable*>(this)->Find(key); }
    bool Contains(const K& key) const { return Find(key) != nullptr; }
    // The value, or `absent`.
    V Get(const K& key, V absent = V()) const {
        const V* value = Find(key);
        return value ? *value : absent;
    }

    // Replaces the value of a key that is there.
    void Set(const K& key, V value) {
        const uint32_t hash = Hasher::Hash(key);
        Entry** place = Place(key, hash);
        if (*place) {
            (*place)->value = static_cast<V&&>(value);
            return;
        }
        *place = new Entry{key, static_cast<V&&>(value), hash, nullptr};
        ++count_;
    }
    void Insert(const K& key, V value) { Set(key, static_cast<V&&>(value)); }

    bool Remove(const K& key) {
        Entry** place = Place(key, Hasher::Hash(key));
        Entry* removed = *place;
        if (!removed) return false;
        *place = removed->next;
        delete removed;
        --count_;
        return true;
    }

    void Clear() {
        for (uint32_t i = 0; i < bucketCount_; ++i) {
            while (Entry* entry = buckets_[i]) {
                buckets_[i] = entry->next;
                delete entry;
            }
        }
        count_ = 0;
    }

    template <typename Each>
    class Iterator {
    public:
        Iterator(Entry* const* bucket, Entry* const* lastBucket)
            : bucket_(bucket), lastBucket_(lastBucket) {
            FindBucket();
        }
        Each& operator*() const { return *entry_; }
        Each* operator->() const { return entry_; }
        Iterator& operator++() {
            entry_ = entry_->next;
            FindBucket();
            return *this;
        }
        bool operator!=(decltype(nullptr)) const { return entry_ != nullptr; }

    private:
        void FindBucket() {
            while (!entry_ && bucket_ != lastBucket_)
                entry_ = *bucket_++;
        }
        Entry* const* bucket_;
        Entry* const* lastBucket_;
        Entry* entry_ = nullptr;
    };
    // `for (auto& [key, value, hash, next] : table)`, or by the entry's members.
    Iterator<Entry> begin() { return {buckets_, buckets_ + bucketCount_}; }
    Iterator<const Entry> begin() const { return {buckets_, buckets_ + bucketCount_}; }
    decltype(nullptr) end() const { return nullptr; }

private:
    // The link to the key's entry, or the empty link at the end of its bucket.
    Entry** Place(const K& key, uint32_t hash) const {
        Entry** link = &buckets_[hash % bucketCount_];
        while (*link && !((*link)->hash == hash && (*link)->key == key))
            link = &(*link)->next;
        return link;
    }

    Entry** buckets_;
    uint32_t bucketCount_;
    int count_ = 0;
};
