#!/usr/bin/env node
// A local stand-in for the cloud realtime database: the public REST interface with event streaming.
// Development and tests only: it listens on loopback and keeps everything in memory.
//   node database.js --owner FILE [--port 9000] [--seed seed.json] [--rules rules.json] [--keep written.json]
// One process holds many databases; ?ns=NAME or the first label of the host name picks one.
// --keep: what players and operators have written outlives the process: see database/store.js.
// seed.json: {"NAME": {...}}    rules.json: {"NAME": {"rules": {...}}}, with .read, .write, .validate and .indexOn.
// Faults for tests, by POST with the owner's word: /.peer/drop cuts every stream; /.peer/revoke ends every stream's
// token; /.peer/fail {"path":"/account","method":"GET","status":503,"count":1}; "status":0 cuts the connection.
'use strict';
const access = require('./database/access');
const { readQuery, select } = require('./database/query');
const store = require('./database/store');
const streams = require('./database/streams');
const { takeTurn } = require('./turns');
const { Refused, at, clean, isTree, named, shown, unreadable } = require('./database/values');
const { arg, claimsOf, isOwner, isTooLong, listen } = require('./peer');

function answer(res, status, value) {
  res.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  res.end(status === 204 ? undefined : JSON.stringify(value));
}
function parse(body) {
  try {
    return JSON.parse(body);
  } catch {
    throw new Refused(400, "Invalid data; couldn't parse JSON object, array, or value.");
  }
}
function need(isAllowed) {
  if (!isAllowed) throw new Refused(401, 'Permission denied');
}

// ---------------------------------------------------------------- faults for tests

const faults = [];

function steer(req, what, body) {
  if (req.method !== 'POST' || !isOwner(req)) throw new Refused(403, 'Only the owner may steer this server');
  if (what === 'fail') faults.push({ count: 1, ...parse(body) });
  if (what === 'drop') streams.cutAll();
  if (what === 'revoke') streams.revokeAll();
  return { streams: streams.count() };
}

function takeFault(method, path) {
  const place = `/${path.join('/')}`;
  const meets = (fault) => (!fault.method || fault.method === method) && place.startsWith(fault.path || '/');
  const fault = faults.find((one) => one.count > 0 && meets(one));
  if (fault) --fault.count;
  return fault;
}

// ---------------------------------------------------------------- what is asked

// `change`: a list of [path below, value]: all of it or nothing.
function write({ database, path, auth, isServers }, change, isPatch = false) {
  const places = change.map(([below, value]) => [[...path, ...below], value]);
  const isAllowed = (place) => access.isAllowed(database, place, '.write', auth);
  need(!access.isTooMuch(database, path, change, auth));
  need(isAllowed(path) || places.every(([place]) => isAllowed(place)));
  need(places.every(([place, value]) => access.isValid(database, place, value, auth)));
  const old = store.contentOf(database);
  store.write(database, path, change);
  streams.tellAll(database, old, store.contentOf(database), { path, change, isPatch });
  if (auth && !auth.admin && !auth.plays) keepForNow(auth.uid, database, places);
  else store.keep(database, places, isServers);
}

// Anybody can make up guests without end: of those who don't play the last thousand things written are there.
const passing = new Map(); // by database and path
function keepForNow(uid, database, places) {
  for (const [path] of places) passing.set([database, ...path].join('/'), { uid, database, path });
  while (passing.size > 1000) {
    const [place, oldest] = passing.entries().next().value;
    passing.delete(place);
    const asServer = { ...oldest, auth: { admin: true }, isServers: true };
    if (!access.plays(oldest.uid, oldest.database)) write(asServer, [[[], null]]);
  }
}

function update(asked, data) {
  if (!isTree(data) || Array.isArray(data)) throw new Refused(400, unreadable);
  const change = Object.entries(data).map(([path, value]) => [named(path), clean(value)]);
  write(asked, change, true);
  return data;
}

const ALPHABET = '-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz';
let lastPush = 0;
function pushKey() {
  lastPush = Math.max(Date.now(), lastPush + 1);
  let key = '';
  for (let time = lastPush; key.length < 8; time = Math.floor(time / 64)) key = ALPHABET[time % 64] + key;
  while (key.length < 20) key += ALPHABET[Math.floor(Math.random() * 64)];
  return key;
}

function lookUp({ database, path, params, auth }) {
  need(access.isAllowed(database, path, '.read', auth));
  const query = readQuery(params);
  if (query) access.checkIndex(database, path, query.by);
  return { query, value: select(at(store.contentOf(database), path), query) };
}
function watch(asked, res) {
  const { query, value } = lookUp(asked);
  streams.open(res, { ...asked, query }, value);
}
function read(asked) {
  const { value } = lookUp(asked);
  if (asked.params.get('shallow') !== 'true' || !isTree(value)) return shown(value);
  return Object.fromEntries(Object.entries(value).map(([key, child]) => [key, isTree(child) ? true : child]));
}

function replace(asked, value) {
  write(asked, [[[], value]]);
  return shown(value);
}
function add(asked, value) {
  const name = pushKey();
  write(asked, [[[name], value]]);
  return { name };
}

function obey(method, asked, body) {
  switch (method) {
    case 'GET':
      return read(asked);
    case 'PUT':
      return replace(asked, clean(parse(body)));
    case 'DELETE':
      return replace(asked, null);
    case 'POST':
      return add(asked, clean(parse(body)));
    case 'PATCH':
      return update(asked, parse(body));
    default:
      throw new Refused(405, 'Method not allowed');
  }
}

const databaseOf = (req, params) => params.get('ns') || (req.headers.host || '').split(/[.:]/)[0];

function serve(req, res, body) {
  if (req.headers.origin) throw new Refused(403, 'No web page may steer the local servers');
  const { pathname, searchParams: params } = new URL(req.url, 'http://peer');
  const steers = '/.peer/';
  if (pathname.startsWith(steers)) {
    answer(res, 200, steer(req, pathname.slice(steers.length), body));
    return;
  }
  if (!pathname.endsWith('.json')) throw new Refused(404, 'Not Found');
  const path = named(pathname.slice(0, -'.json'.length), decodeURIComponent);
  const fault = takeFault(req.method, path);
  if (fault && !fault.status) {
    req.socket.destroy();
    return;
  }
  if (fault) throw new Refused(fault.status, 'Injected fault');

  const database = databaseOf(req, params);
  const auth = access.readAuth(req, params, database);
  const isServers = req.headers['user-agent'] === 'game-server';
  const asked = { database, path, params, auth, isServers };
  if (req.method === 'GET' && (req.headers.accept || '').includes('text/event-stream')) {
    watch(asked, res);
    return;
  }
  const data = obey(req.method, asked, body);
  answer(res, params.get('print') === 'silent' ? 204 : 200, data);
}

function refuse(res, e) {
  const isAskedWrongly = e instanceof URIError || e.code === 'ERR_INVALID_URL';
  const status = e.status || (isAskedWrongly ? 400 : 500);
  if (status === 500) console.error(e);
  if (res.headersSent) {
    res.destroy(); // what has begun can only end
    return;
  }
  answer(res, status, { error: status === 500 ? 'Internal error' : e.message });
}

// ---------------------------------------------------------------- who asks

// All who don't play take turns as one player, for anybody can make up guests without end; so do all without a token.
const guests = 'guests';
const nobody = 'nobody';
function askerOf(req) {
  const params = new URLSearchParams(req.url.split('?')[1]);
  if (!params.has('auth')) return nobody;
  const uid = claimsOf(params.get('auth'))?.sub;
  return uid && access.plays(uid, databaseOf(req, params)) ? uid : guests;
}
function longestOf(asker) {
  return asker === guests || asker === nobody ? 16 * 1024 : 256 * 1024; // bytes: all whom one may block take 130 kB
}

listen(+arg('port', 9000), (req, res) => {
  const asker = isOwner(req) ? null : askerOf(req);
  if (isTooLong(req, longestOf(asker))) {
    res.writeHead(413, { Connection: 'close' }).end();
    return;
  }
  const parts = [];
  const work = () => {
    try {
      serve(req, res, Buffer.concat(parts).toString());
    } catch (e) {
      refuse(res, e);
    }
  };
  req.on('data', (part) => parts.push(part));
  req.on('end', () => {
    if (asker) takeTurn(asker, req, res, work);
    else work();
  });
});
