#!/usr/bin/env node
// A local stand-in for the sign-in service. Development and tests only: loopback, everything in memory.
//   node sign_in.js --owner FILE [--port 9099] [--players players.json] [--strangers 10000]
// --players: the game server's save. While there is one, nobody is answered until that server has named its players:
// a device that hears that its guest is unknown forgets them, and their island is lost.
// --strangers N: as many accounts are kept of who has never come into the game; an older one's token brings it back.
'use strict';
const fs = require('fs');
const http = require('http');
const { scrypt } = require('crypto');
const { arg, isOwner, isTooLong, listen } = require('./peer');
const { createEmulator, isNeeded, playerOf } = require('./sign_in/emulator');
const players = require('./sign_in/players');
const { takeTurn } = require('./turns');

// The emulator keeps passwords as they come, and the game server saves its accounts: nobody's typed one gets there. It
// takes time, in which others are answered.
function hidePassword(body, done) {
  const asked = parse(body);
  const isTyped = typeof asked?.email === 'string' && typeof asked.password === 'string';
  if (!isTyped || asked.password.length < 6) {
    done(body); // the emulator says what is wrong with it
    return;
  }
  scrypt(asked.password, asked.email, 32, (_, hidden) => {
    done(Buffer.from(JSON.stringify({ ...asked, password: hidden.toString('base64') })));
  });
}
function parse(body) {
  try {
    return JSON.parse(body);
  } catch {
    return null;
  }
}
function withBody(req, body) {
  const copy = new http.IncomingMessage(req.socket);
  const headers = { ...req.headers, 'content-length': String(body.length) };
  delete headers['transfer-encoding'];
  Object.assign(copy, { method: req.method, url: req.url, headers, httpVersion: req.httpVersion, complete: true });
  copy.push(body);
  copy.push(null);
  return copy;
}

function refuseToken(res) {
  res.writeHead(400, { 'Content-Type': 'application/json; charset=utf-8' });
  res.end(JSON.stringify({ error: { code: 400, message: 'INVALID_ID_TOKEN' } }));
}

let knowsPlayers = !fs.existsSync(players.save);
const early = new Map(); // what was asked before, by who still waits for it
function answerEarly() {
  knowsPlayers = true;
  for (const answer of early.values()) answer();
  early.clear();
}

createEmulator().then((emulator) => {
  const answer = (req, res, isOwners = false) => {
    const parts = [];
    req.on('data', (part) => parts.push(part));
    req.on('end', () => {
      const asked = Buffer.concat(parts);
      const pass = (body) => emulator(withBody(req, body), res);
      const work = () => {
        if (res.destroyed && !isOwners) return; // they have hung up
        if (/accounts:sign/.test(req.url)) hidePassword(asked, pass);
        else pass(asked);
      };
      if (isOwners) {
        work();
        return;
      }
      const player = playerOf(asked.toString());
      if (player === null) refuseToken(res);
      else takeTurn(player, req, res, work);
    });
  };
  const answerOwner = (req, res) => {
    req.headers.authorization = 'Bearer owner'; // as the emulator calls them
    if (/accounts:batchCreate/.test(req.url)) res.on('finish', answerEarly);
    answer(req, res, true);
  };
  listen(+arg('port', 9099), (req, res) => {
    const refuse = (status, headers) => res.writeHead(status, headers).end();
    if (req.headers.origin)
      refuse(403); // no web page steers it
    else if (!isNeeded(req.url)) refuse(404);
    else if (isTooLong(req, 16 * 1024)) refuse(413, { Connection: 'close' });
    else if (req.headers.authorization && !isOwner(req)) refuse(401);
    else if (req.headers.authorization) answerOwner(req, res);
    else if (knowsPlayers) answer(req, res);
    else {
      early.set(res, () => answer(req, res));
      res.on('close', () => early.delete(res));
    }
  });
});
