/*
 * Wraps a recursive pthread mutex; a thread must leave as often as it entered before another can
 * get in.
 */
#include "core/system/critical_section.h"

CriticalSection::CriticalSection() {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutex_init(&mutex_, &attributes);
    // The mutex no longer needs the attributes once it is initialized.
    pthread_mutexattr_destroy(&attributes);
}

CriticalSection::~CriticalSection() {
    pthread_mutex_destroy(&mutex_);
}

bool CriticalSection::Enter() {
    pthread_mutex_lock(&mutex_);
    return true;
}

void CriticalSection::Leave() {
    pthread_mutex_unlock(&mutex_);
}
