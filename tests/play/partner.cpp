/*
 * Runs a second client as a process of its own and steers it over two pipes, one line for each
 * command and one for each answer. Start makes the pipes and the process, and Kill ends both, so
 * Start may follow Kill. The hook in Driver::between gives the partner a frame without waiting for
 * it; that answer stays owed, as isBusy tells. Do and PassFrame collect it first, since otherwise
 * it would be taken for the answer to the next command.
 */
#include "tests/play/partner.h"

#include <gtest/gtest.h>

#include <csignal>

namespace M {

Partner::Partner(Evening& evening, const std::string& name) : evening(evening), name(name), between(Driver::between) {
  // Writing to a killed partner then fails in Tell, which throws, instead of ending the whole test
  // by signal.
  signal(SIGPIPE, SIG_IGN);
  Driver::between = [this] {
    // The hook may run several times within one frame; the exchange lets just the first call at a
    // new time through.
    if (process && std::exchange(frame, Time::Real()) != Time::Real()) PassFrame();
    return between();
  };
  Start();
}
Partner::~Partner() {
  Kill();
  Driver::between = between;
}

void Partner::Start() {
  int commands[2], answers[2];
  // Answers must not block: while none is there, Answer has to keep our server running.
  if (pipe2(commands, O_CLOEXEC) || pipe2(answers, O_CLOEXEC | O_NONBLOCK)) throw Error("no pipe");
  process = evening.StartClient("-", name, commands[0], answers[1]);
  // Unless our copies of the partner's ends are closed, its death would not end the answers, and
  // Answer would wait forever.
  close(commands[0]);
  close(answers[1]);
  in = commands[1];
  out = answers[0];
}

void Partner::Kill() {
  if (!process) return;
  kill(process, SIGKILL);
  waitpid(process, nullptr, 0);
  close(in);
  close(out);
  process = 0;
  isBusy = false;
}

void Partner::PassFrame() {  // theirs, while ours passes
  if (isBusy) Answer();
  Tell("frames 1");
  isBusy = true;
}

void Partner::Tell(const std::string& command) {
  const std::string line = command + "\n";
  if (write(in, line.data(), line.size()) < 0) throw Error(name + " has gone");
}
std::string Partner::Answer() {  // they may wait for the server, which waits for us
  std::string line;
  for (char letter = 0; letter != '\n';) {
    const ssize_t count = read(out, &letter, 1);
    if (!count) throw Error(name + " has gone");
    if (count > 0)
      line += letter;
    else if (!evening.PollServer())
      usleep(200);
  }
  line.pop_back();
  return line;
}

std::string Partner::Do(const std::string& command) {
  if (std::exchange(isBusy, false)) Answer();
  Tell(command);
  return Answer();
}

void Partner::TapOn(const std::string& button) {
  ASSERT_TRUE(Driver::Until([&] { return Shown(button) && !Shown("LoadingSceneUI"); })) << name << ": " << button;
  Driver::Frames(40);
  Driver::Until([&] { return !Shown("MLoading/Dim"); }, 20);
  ASSERT_EQ(Do("tap " + button), "") << name;
}
void Partner::Write(const std::string& field, const std::string& text) {
  ASSERT_EQ(Do("write " + field + " " + text), "") << name;
}
void Partner::Picture(const std::string& picture) {
  Do("picture " + (evening.folder / (picture + "_" + name + ".png")).string());
}

}
