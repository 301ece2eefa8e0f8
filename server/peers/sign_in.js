#!/usr/bin/env node
// A local stand-in for the sign-in service. Development and tests only: loopback, everything in memory.
//   node sign_in.js --owner FILE [--port 9099] [--players players.json]
// --players: the game server's save. While there is one, nobody is answered until that server has named its players:
// a device that hears that its guest is unknown forgets them, and their island is lost.
// It is the emulator without the tool around it, and with the calls alone that our sign-in needs. Getting ready for all
// others, for each one's optional parameters, and for each before it is called, would cost several seconds at every start.
'use strict';
const fs = require('fs'), http = require('http'), { scryptSync } = require('crypto'), jwt = require('jsonwebtoken');
const { arg, listen, word, seal, isSealed, claimsOf, isOwner, isTooLong } = require('./peer');
const api = require('exegesis-express'), { middleware } = api;
api.middleware = (spec, options) => middleware(spec, { ...options, lazyCompileValidationSchemas: true });
const { createApp } = require('firebase-tools/lib/emulator/auth/server');
const { paths } = require('firebase-tools/lib/emulator/auth/apiSpec').default;
const { accounts, projects } = require('firebase-tools/lib/emulator/auth/operations').authOperations.identitytoolkit;
const { AgentProjectState, decodeRefreshToken, encodeRefreshToken } = require('firebase-tools/lib/emulator/auth/state');
const { assert } = require('firebase-tools/lib/emulator/auth/errors');
const needed = /^\/v1\/(token|accounts:(createAuthUri|delete|lookup|signInWith(CustomToken|Idp|Password)|signUp)|projects\/[^/]+\/accounts:(batchCreate|delete|update))$/;

for (const path of Object.keys(paths)) {
  if (needed.test(path)) delete paths[path].parameters;
  else delete paths[path];
}
// It has pages, too, one of them with everybody's address, and older names for the same calls: nobody gets there.
const isNeeded = (url) => needed.test(url.split('?')[0].replace(/^\/(identitytoolkit|securetoken)\.googleapis\.com/, ''));

// Devices from before there were seals: until one has come back, its bare token still opens its own account, for 30 days
// at most. The log names who comes too late; a later "until" in the file lets them in after all.
const players = arg('players', ''), bareFile = `${players}.bare`, { until, ids } = readBare(), bare = new Set(ids), late = new Set();
function readBare() {
  const known = players && fs.existsSync(bareFile) ? JSON.parse(fs.readFileSync(bareFile, 'utf8')) : playersBefore();
  return Array.isArray(known) ? writeBare({ until: new Date(Date.now() + 30 * 24 * 60 * 60 * 1000), ids: known }) : known;
}
function playersBefore() {
  let saved = {};
  try { if (fs.existsSync(players)) saved = JSON.parse(fs.readFileSync(players, 'utf8')); }
  catch { return {}; } // the game server says what is wrong with it, and doesn't start
  return Object.keys(saved).filter((id) => Object.keys(saved[id].account ?? {}).length !== 1); // of a neighbour there is an id alone
}
function writeBare(known) {
  if (players) try {
    fs.writeFileSync(`${bareFile}.new`, JSON.stringify(known), { mode: 0o600 });
    fs.renameSync(`${bareFile}.new`, bareFile);
  } catch (e) { console.error(`error: who may come with a bare token can't be written: ${e.message}`); }
  return known;
}
function mayComeBare(id) {
  if (!bare.has(id) || Date.now() < new Date(until)) return bare.has(id);
  if (!late.has(id)) console.error(`warning: ${id} comes too late with a bare token: see "until" in ${bareFile}`);
  late.add(id);
  return false;
}

// A guest whom the save doesn't know begins anew under the same id: it may be an older one that the owner looks in on, and
// their island waits in today's. Whoever has deleted their account stays away, whatever their devices still hold.
const goneFile = `${players}.gone`;
const gone = new Set(players && fs.existsSync(goneFile) ? fs.readFileSync(goneFile, 'utf8').split('\n') : []);
const deleteAccount = projects.accounts.delete;
projects.accounts.delete = (state, asked, ctx) => { // by the game server, so of those who have played
  if (players) fs.appendFileSync(goneFile, `${asked.localId}\n`, { mode: 0o600 });
  return deleteAccount(state, asked, ctx);
};

// The emulator believes whatever a token says: here each has a seal.
const { sign } = jwt, { lookup, signInWithCustomToken } = accounts;
jwt.sign = (claims, _, options) => sign(claims, word, { ...options, algorithm: 'HS256' });
jwt.decode = (token) => {
  const payload = claimsOf(token);
  return payload && payload.exp * 1000 > Date.now() ? { header: { alg: 'none' }, payload } : null;
};
class Project extends AgentProjectState {
  createRefreshTokenFor(...asked) {
    const record = decodeRefreshToken(super.createRefreshTokenFor(...asked));
    return encodeRefreshToken({ ...record, seal: seal(JSON.stringify(record)) });
  }
  deleteUser(user) {
    super.deleteUser(user);
    gone.add(user.localId);
  }
  validateRefreshToken(token) {
    const { seal: by, ...record } = decodeRefreshToken(token);
    const isOurs = isSealed(JSON.stringify(record), by);
    if (isOurs && !gone.has(record.localId)) {
      const now = String(Date.now());
      this.createUserWithLocalId(record.localId, { createdAt: now, lastLoginAt: now }); // unless they are there
    }
    const known = super.validateRefreshToken(token);
    // A word that no device knows: at the one for a player who is gone it would forget its guest.
    assert(isOurs || mayComeBare(record.localId), 'NOT_SEALED');
    return known;
  }
  getUserByProviderRawId(provider, id) {
    assert(/\./.test(provider), 'INVALID_PROVIDER_ID'); // of "password" and "phone" the id is an address that friends know
    return super.getUserByProviderRawId(provider, id);
  }
  getTenantProject() { assert(false, 'INVALID_TENANT_ID'); } // one without seals
}
accounts.lookup = (state, asked, ctx) => {
  const found = lookup(state, asked, ctx);
  if (asked.idToken && bare.delete(found.users[0].localId)) writeBare({ until, ids: [...bare] });
  return found;
};
accounts.signInWithCustomToken = (state, asked, ctx) => {
  assert(ctx.security.Oauth2, 'INVALID_CUSTOM_TOKEN'); // it only says who one wants to be
  return signInWithCustomToken(state, asked);
};
const project = new Project('demo-mino');
project.oneAccountPerEmail = false; // else whoever names a friend's address to a provider gets in as them

// The emulator keeps passwords as they come, and the game server saves its accounts: nobody's typed one gets there.
function hidePassword(body) {
  try {
    const asked = JSON.parse(body);
    if (!asked.email || !(asked.password && asked.password.length >= 6)) return body; // too short: the emulator says so
    return Buffer.from(JSON.stringify({ ...asked, password: scryptSync(asked.password, asked.email, 32).toString('base64') }));
  } catch { return body; }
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

let knowsPlayers = !fs.existsSync(players);
const early = []; // what was asked before
function answerEarly() {
  knowsPlayers = true;
  for (const answer of early.splice(0)) answer();
}

createApp('demo-mino', undefined, new Map([['demo-mino', project]])).then((app) => {
  const answer = (req, res) => {
    if (!/accounts:sign/.test(req.url)) return app(req, res);
    const parts = [];
    req.on('data', (part) => parts.push(part)).on('end', () => app(withBody(req, hidePassword(Buffer.concat(parts))), res));
  };
  const serve = (req, res) => {
    if (req.headers.origin) return res.writeHead(403).end(); // no web page steers it
    if (!isNeeded(req.url)) return res.writeHead(404).end();
    if (isTooLong(req)) return res.writeHead(413, { Connection: 'close' }).end();
    if (req.headers.authorization) {
      if (!isOwner(req)) return res.writeHead(401).end();
      req.headers.authorization = 'Bearer owner'; // as the emulator calls them
      if (/accounts:batchCreate/.test(req.url)) res.on('finish', answerEarly);
    } else if (!knowsPlayers) return early.push(() => answer(req, res));
    answer(req, res);
  };
  listen(+arg('port', 9099), serve);
});
