#pragma once

// Every container. A header that needs one of them includes that one alone.
//
//                      pointers, the objects elsewhere      values
//   linked             List, TList, TOwnedList
//   linked in place    IList, TIList, TOwnedIList
//   array              AList, TAList, OwnedArray            TVAList, TVArray
//   by key                                                  TVHashTable
//
// A list owns its objects only where the name says so; the others still have operations that delete
// an object. Watch the difference: List::Remove deletes the object, AList::Remove does not.
#include "core/containers/array_list.h"
#include "core/containers/hash_table.h"
#include "core/containers/intrusive_list.h"
#include "core/containers/list.h"
#include "core/containers/value_array.h"
#include "core/containers/value_array_sort.h"
#include "core/containers/value_list.h"
#include "core/non_copyable.h"
