// A list for work done in every frame: it grows by doubling, keeps its storage, and is walked by position.
#pragma once
#include <memory>

#include "engine/base/value.h"

namespace M {

template <class T> class CachedListEnum {  // over what the list held when it was made
 public:
  CachedListEnum(std::shared_ptr<T[]> list, int count) : _list(std::move(list)), _count(count) {}
  bool Step() { return ++position < _count; }
  T& Current() const {
    if (position < 0 || position >= _count) ThrowOutside(position, _count);
    return _list[position];
  }
  void Reset() { position = -1; }

 private:
  std::shared_ptr<T[]> _list;
  int _count, position = -1;
};

template <class T> class CachedList {
 public:
  int Count = 0;

  T& operator[](int index) {  // slots behind Count may hold old values
    if (index < 0 || index >= capacity) ThrowOutside(index, capacity);
    return data[index];
  }
  const T& operator[](int index) const { return (*const_cast<CachedList*>(this))[index]; }
  int Capacity() const { return capacity; }
  void Clear() { Count = 0; }
  T First() const { return Count ? data[0] : T(); }
  T Last() const { return Count ? data[Count - 1] : T(); }
  void Add(T item) { Insert(std::move(item), Count); }
  void AddStart(T item) { Insert(std::move(item), 0); }
  void AddRange(const CachedList& list) {
    for (int i = 0, count = list.Count; i < count; ++i) Add(list[i]);
  }
  void Insert(T item, int index) {
    if (index < 0 || index > Count) ThrowOutside(index, Count);
    if (Count == capacity) Grow();
    std::move_backward(&data[index], &data[Count], &data[Count] + 1);
    data[index] = std::move(item);
    ++Count;
  }
  T RemoveAt(int index) {  // the empty value from an empty list
    if (Count == 0) return T();
    if (index < 0 || index >= Count) ThrowOutside(index, Count);
    T removed = std::move(data[index]);
    std::move(&data[index] + 1, &data[0] + Count, &data[index]);
    data[--Count] = T();
    return removed;
  }
  T RemoveStart() { return RemoveAt(0); }
  T RemoveEnd() { return RemoveAt(Count - 1); }
  T Remove(const T& item) {  // the first equal one; the empty value without one
    int index = IndexOf(item);
    return index < 0 ? T() : RemoveAt(index);
  }
  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  CachedListEnum<T> GetEnumerator() const { return {data, Count}; }

 private:
  int IndexOf(const T& item) const {
    for (int i = 0; i < Count; ++i)
      if (data[i] == item) return i;
    return -1;
  }
  void Grow() {  // into new storage: enumerators keep the old one
    capacity = std::max(64, capacity * 2);
    auto grown = std::make_shared<T[]>(capacity);
    std::copy_n(data.get(), Count, grown.get());
    data = std::move(grown);
  }
  std::shared_ptr<T[]> data;
  int capacity = 0;
};

}
