#pragma once

#include <string>

// Other threads ask the window thread here; it answers between two messages.
namespace platform {

using Answerer = std::string (*)(const std::string& question);
std::string AskWindowThread(Answerer answerer, std::string question); // waits for the answer
void AnswerQuestions();                                               // on the window thread

} // namespace platform
