// A ring of fixed capacity, oldest first: a new element overwrites the oldest one when it is full.
#pragma once

#include <vector>

#include "framework/Exception.h"

template <class T>
class CircularBuffer {
 public:
  explicit CircularBuffer(unsigned capacity) : _buffer(capacity) {}

  int Count() const { return _count; }
  int Capacity() const { return int(_buffer.size()); }
  // Keeps the oldest elements; the newest ones that don't fit are dropped.
  void SetCapacity(int value) {
    if (value < 0) throw ArgumentOutOfRangeException("value", "must be positive");
    if (value == Capacity()) return;
    std::vector<T> next(static_cast<std::size_t>(value));
    int moved = 0;
    while (moved < value && _count > 0) next[std::size_t(moved++)] = Dequeue();
    _buffer = std::move(next);
    _tail = 0;
    _count = moved;
  }

  // Gives the element overwritten, else the default value. Without capacity it stores nothing and gives the
  // item back.
  T Enqueue(T item) {
    if (_buffer.empty()) return item;
    bool full = _count == Capacity();
    std::swap(Slot(_count), item);  // when full, the newest place is the oldest one
    if (full)
      _tail = (_tail + 1) % Capacity();
    else
      _count++;
    return item;
  }
  T Dequeue() {
    if (_count == 0) throw InvalidOperationException("queue exhausted");
    T item = std::exchange(Slot(0), T());
    _tail = (_tail + 1) % Capacity();
    _count--;
    return item;
  }
  void Clear() {
    std::fill(_buffer.begin(), _buffer.end(), T());
    _tail = _count = 0;
  }

  // Positions: 0 is the oldest.
  T& operator[](int index) {
    MustBeWithin(index, _count - 1);
    return Slot(index);
  }
  const T& operator[](int index) const { return const_cast<CircularBuffer&>(*this)[index]; }
  int IndexOf(const T& item) const {
    for (int i = 0; i < _count; i++)
      if ((*this)[i] == item) return i;
    return -1;
  }
  // In a full buffer the oldest element makes room.
  void Insert(int index, T item) {
    MustBeWithin(index, _count);
    if (index == _count) {
      Enqueue(std::move(item));
      return;
    }
    T newest = Slot(_count - 1);
    for (int i = _count - 1; i > index; i--) Slot(i) = std::move(Slot(i - 1));
    Slot(index) = std::move(item);
    Enqueue(std::move(newest));
  }
  void RemoveAt(int index) {
    MustBeWithin(index, _count - 1);
    for (int i = index; i > 0; i--) Slot(i) = std::move(Slot(i - 1));
    Dequeue();
  }

  // The slots as they lie, empty ones included.
  const std::vector<T>& Buffer() const { return _buffer; }

  struct Iterator {
    const CircularBuffer* ring;
    int index;
    const T& operator*() const { return (*ring)[index]; }
    Iterator& operator++() { return index++, *this; }
    bool operator!=(std::nullptr_t) const { return index < ring->_count; }
  };
  Iterator begin() const { return {this, 0}; }
  std::nullptr_t end() const { return nullptr; }

 private:
  T& Slot(int position) { return _buffer[std::size_t((position + _tail) % Capacity())]; }
  static void MustBeWithin(int index, int last) {
    if (index < 0 || index > last) throw ArgumentOutOfRangeException("index");
  }

  std::vector<T> _buffer;
  int _tail = 0;  // the slot of the oldest
  int _count = 0;
};
