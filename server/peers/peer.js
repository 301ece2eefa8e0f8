// What both stand-ins share: their options, how they listen, and who may do what.
'use strict';
const fs = require('fs');
const http = require('http');
const { AsyncLocalStorage } = require('async_hooks');
const { createHash, createHmac, createSecretKey, timingSafeEqual } = require('crypto');
const jwt = require('jsonwebtoken');

function arg(name, other) {
  const i = process.argv.indexOf(`--${name}`);
  return i < 0 ? other : process.argv[i + 1];
}

// A full disk costs lines, not the evening.
for (const log of [process.stdout, process.stderr]) log.on('error', () => {});
// Who asks odd things all the time would fill it: a hundred faults a minute are told.
const { error } = console;
let told = 0;
console.error = (...words) => {
  if (++told <= 100) error(...words);
};
setInterval(() => (told = 0), 60 * 1000).unref();

// The owner's word, which ./run makes once: whoever says it may do anything, and it seals the tokens of players.
// --owner FILE: one line, as curl sends it: "Authorization: Bearer WORD"
const word = fs.readFileSync(arg('owner'), 'utf8').trim().split(' ').pop();
if (word.length < 32) throw new Error("the owner's word keeps nobody out");

const hash = (text) => createHash('sha256').update(text).digest();
const isSame = (a, b) => timingSafeEqual(hash(a), hash(b)); // as slowly for a good guess as for a bad one
const seal = (text) => createHmac('sha256', word).update(text).digest('base64url');
const isSealed = (text, by) => isSame(seal(text), by || '');

// null: nobody here gave it out like that. The words that renew a token have the same seal, and hold names that guests
// make up; but a token is three parts of letters and digits, and they are not.
const key = createSecretKey(word, 'utf8'); // to read it anew for each token takes half a millisecond
function claimsOf(token) {
  try {
    return jwt.verify(token, key, { algorithms: ['HS256'], ignoreExpiration: true });
  } catch {
    return null;
  }
}

const isOwner = (req) => isSame(req.headers.authorization || '', `Bearer ${word}`);
function isTooLong(req, most) {
  const { headers } = req;
  return !isOwner(req) && (headers['content-length'] > most || 'transfer-encoding' in headers);
}

const mostHeld = 128 * 1024 * 1024; // bytes, on all lines
const little = 4 * 1024; // bytes: a question, or a stream that is read
const lines = new Map(); // each one's last answer, and how much was said before it: who has waited longest comes first

// Bodies whose last byte never comes and answers that nobody reads would fill the memory.
function makeRoom() {
  const held = [...lines].map(([line, { before }]) => [line, line.bytesRead - before + line.writableLength]);
  let all = held.reduce((sum, [, size]) => sum + size, 0);
  for (const [line, size] of held) {
    if (all <= mostHeld) return;
    if (size <= little) continue;
    line.destroy();
    all -= size;
  }
}

// false: they ask on before they have heard. No client of ours does, and all those answers would fill the memory, too.
function mayAsk(line, answer) {
  const known = lines.get(line);
  if (!known || known.answer?.writableFinished === false) return false;
  known.answer = answer;
  answer.on('finish', () => {
    if (lines.delete(line)) lines.set(line, { answer, before: line.bytesRead });
  });
  return true;
}

// Whatever goes wrong ends the answer it belongs to, never everybody's game.
function listen(port, answer) {
  const answers = new AsyncLocalStorage();
  const server = http.createServer((req, res) => {
    if (!mayAsk(req.socket, res)) {
      req.socket.destroy();
      return;
    }
    answers.enterWith(res);
    answer(req, res);
  });
  server.on('connection', (line) => {
    lines.set(line, { before: 0 });
    line.on('close', () => lines.delete(line));
  });
  setInterval(makeRoom, 100).unref();
  server.listen(port, '127.0.0.1', () => {
    process.on('uncaughtException', (e) => {
      console.error(e);
      answers.getStore()?.destroy();
    });
    console.log(`listening on 127.0.0.1:${server.address().port}`);
  });
}

module.exports = { arg, listen, word, seal, isSealed, claimsOf, isOwner, isTooLong };
