// What both stand-ins share: their options, how they listen, and who may do what.
'use strict';
const fs = require('fs');
const http = require('http');
const { AsyncLocalStorage } = require('async_hooks');
const { createHash, createHmac, timingSafeEqual } = require('crypto');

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

// null: nobody here gave it out like that.
function claimsOf(token) {
  const [head, claims, by] = token.split('.');
  return isSealed(`${head}.${claims}`, by) ? JSON.parse(Buffer.from(claims, 'base64url')) : null;
}

const isOwner = (req) => isSame(req.headers.authorization || '', `Bearer ${word}`);
function isTooLong(req) {
  const { headers } = req;
  return !isOwner(req) && (headers['content-length'] > 1 << 20 || 'transfer-encoding' in headers);
}

// Whatever goes wrong ends the answer it belongs to, never everybody's game.
function listen(port, answer) {
  const answers = new AsyncLocalStorage();
  const server = http.createServer((req, res) => {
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
