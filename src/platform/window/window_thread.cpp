/*
 * Queues questions from other threads under a mutex, wakes the display, and blocks each asker on a
 * future until AnswerQuestions fulfils its promise.
 */
#include "platform/window/window_thread.h"

#include "platform/display/display.h"

#include <future>
#include <mutex>
#include <vector>

namespace platform {
namespace {

struct Question {
    Answerer answerer;
    std::string text;
    std::promise<std::string> answer;
};

std::mutex mutex;

std::vector<Question>& Questions() {
    static auto* questions = new std::vector<Question>;
    return *questions;
}

} // namespace

std::string AskWindowThread(Answerer answerer, std::string text) {
    std::future<std::string> answer;
    {
        std::lock_guard lock(mutex);
        Questions().push_back({answerer, std::move(text), {}});
        answer = Questions().back().answer.get_future();
    }
    if (Display::IsOpen()) Display::Get().Wake();
    // On the window thread itself this would wait forever for its own answer.
    return answer.get();
}

void AnswerQuestions() {
    std::vector<Question> questions;
    {
        std::lock_guard lock(mutex);
        // Swapped out, so that answerers run without the mutex held.
        questions.swap(Questions());
    }
    for (Question& question : questions)
        question.answer.set_value(question.answerer(question.text));
}

} // namespace platform
