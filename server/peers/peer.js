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
function isTooLong(req) {
  const { headers } = req;
  return !isOwner(req) && (headers['content-length'] > 1 << 20 || 'transfer-encoding' in headers);
}

// Whatever goes wrong ends the answer it belongs to, never everybody's game.
function listen(port, answer) {
  const answers = new AsyncLocalStorage();
  const lastOn = new WeakMap(); // each line's last answer
  const server = http.createServer((req, res) => {
    if (lastOn.get(req.socket)?.writableFinished === false) {
      req.socket.destroy(); // no client of ours asks on before it has heard: the answers would fill the memory
      return;
    }
    lastOn.set(req.socket, res);
    answers.enterWith(res);
    answer(req, res);
  });
  server.listen(port, '127.0.0.1', () => {
    process.on('uncaughtException', (e) => {
      console.error(e);
      answers.getStore()?.destroy();
    });
    console.log(`listening on 127.0.0.1:${server.address().port}`);
  });
}

module.exports = { arg, listen, word, seal, isSealed, claimsOf, isOwner, isTooLong };
