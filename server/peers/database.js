#!/usr/bin/env node
// A local stand-in for the cloud realtime database: the public REST interface with event streaming.
// Development and tests only: it listens on loopback and keeps everything in memory.
//   node database.js --owner FILE [--port 9000] [--seed seed.json] [--rules rules.json] [--keep written.json]
// One process holds many databases; ?ns=NAME or the first label of the host name picks one.
// --keep: what players and operators have written outlives the process, until something above it is deleted. The game
// server writes its own anew after each start.
// seed.json: {"NAME": {...}}    rules.json: {"NAME": {"rules": {...}}}, with .read, .write, .validate and .indexOn.
// Faults for tests, by POST with the owner's word: /.peer/drop cuts every stream; /.peer/revoke ends every
// stream's token; /.peer/fail {"path":"/account","method":"GET","status":503,"count":1}; "status":0 cuts the connection.
'use strict';
const fs = require('fs');
const { AsyncResource } = require('async_hooks');
const { arg, claimsOf, isOwner, isTooLong, listen } = require('./peer');
const bare = (v) => Object.assign(Object.create(null), v); // in it a player may be called "constructor"
const isTree = (v) => v !== null && typeof v === 'object';
const load = (file) => (file ? JSON.parse(fs.readFileSync(file, 'utf8'), (_, v) => (isTree(v) && !Array.isArray(v) ? bare(v) : v)) : bare());
const keep = arg('keep'), written = new Map(Object.entries(keep && fs.existsSync(keep) ? loadKept() : {})); // by database and path
const entriesBelow = new Map(); // how many in `written`, by the place above them
for (const place of written.keys()) countBelow(place, 1);
const seed = load(arg('seed')), rules = load(arg('rules')), databases = new Map(), streams = new Set();
const faults = [];

function loadKept() {
  try { return load(keep); } catch (e) {
    console.error(`error: ${keep}, what operators and players wrote, can't be read and is now ${keep}.bad: ${e.message}`);
    fs.renameSync(keep, `${keep}.bad`);
    return {};
  }
}

class Refused extends Error { constructor(status, text) { super(text); this.status = status; } }

// Values: what has no content does not exist; arrays are objects with integer keys.
const isName = (k) => k !== '' && Buffer.byteLength(k) <= 768 && !/[.$#[\]/\x00-\x1f\x7f]/.test(k);
function clean(v) {
  if (!isTree(v)) return v === undefined ? null : v;
  if (v['.sv'] === 'timestamp') return Date.now();
  if ('.value' in v) return clean(v['.value']);
  const out = Object.create(null);
  for (const [k, child] of Object.entries(v)) {
    if (k === '.priority') continue;
    if (!isName(k)) throw new Refused(400, 'Invalid data; couldn\'t parse JSON object. Are you sending a JSON object with valid key names?');
    const c = clean(child);
    if (c !== null) out[k] = c;
  }
  return Object.keys(out).length ? out : null;
}
function shown(v) { // children with dense integer keys leave as an array
  if (!isTree(v)) return v;
  const keys = Object.keys(v);
  if (keys.every((k) => /^(0|[1-9]\d{0,8})$/.test(k))) {
    const max = keys.reduce((most, k) => Math.max(most, +k), -1);
    if (keys.length * 2 > max + 1) return Array.from({ length: max + 1 }, (_, i) => (i in v ? shown(v[i]) : null));
  }
  return Object.fromEntries(keys.map((k) => [k, shown(v[k])]));
}
const at = (v, path) => path.reduce((n, k) => (isTree(n) && k in n ? n[k] : null), v);
function put(v, path, value, copies = new WeakSet()) { // the tree is never changed in place, so streams can compare old and new
  if (!path.length) return value;
  const [k, ...rest] = path, out = copies.has(v) ? v : bare(isTree(v) ? v : {});
  const child = put(k in out ? out[k] : null, rest, value, copies.add(out));
  if (child !== null) out[k] = child; else delete out[k];
  return child !== null || Object.keys(out).length ? out : null;
}
function changed(v, path, change) { // change: list of [path below, value]
  const copies = new WeakSet();
  return put(v, path, change.reduce((tree, [below, value]) => put(tree, below, value, copies), at(v, path)));
}
const split = (path) => path.split('/').filter(Boolean);
function named(path, decode = String) { // as somebody asks for it
  const names = split(path).map((k) => decode(k));
  if (!names.every(isName)) throw new Refused(400, 'Invalid path: Invalid token in path');
  return names;
}

// Order: none, false, true, numbers, texts, objects; equal ones by key; integer keys before texts.
const asInt = (k) => (/^-?0*\d{1,10}$/.test(k) && +k === (+k | 0) ? +k : null);
function byKey(a, b) {
  const x = asInt(a), y = asInt(b);
  if (x !== null || y !== null) return x === null ? 1 : y === null ? -1 : x - y || a.length - b.length;
  return a < b ? -1 : a > b ? 1 : 0;
}
const rank = (v) => (v === null ? 0 : v === false ? 1 : v === true ? 2 : typeof v === 'number' ? 3 : typeof v === 'string' ? 4 : 5);
const byValue = (a, b) => rank(a) - rank(b) || (rank(a) === 3 || rank(a) === 4 ? (a < b ? -1 : a > b ? 1 : 0) : 0);

function readBound(name, text) { // "value" or "value","key"
  let given;
  try {
    given = JSON.parse(`[${text}]`);
  } catch {
    throw new Refused(400, `${name} must be a valid JSON encoded value`);
  }
  const [value, key] = given;
  if (isTree(value)) throw new Refused(400, 'Constraint index field must be a JSON primitive');
  if (name.startsWith('limit')) {
    if (given.length !== 1 || !Number.isSafeInteger(value) || value <= 0) throw new Refused(400, `${name} must be a positive integer`);
  } else if (given.length !== 1 && (given.length !== 2 || typeof key !== 'string')) {
    throw new Refused(400, `${name} must be a value, or a value and a key`);
  }
  return given;
}
function readQuery(params, path, ns) {
  const json = (name) => {
    if (!params.has(name)) return undefined;
    try { return JSON.parse(params.get(name)); } catch { throw new Refused(400, `${name} must be a valid JSON encoded value`); }
  };
  const q = { by: json('orderBy') };
  for (const name of ['startAt', 'startAfter', 'endAt', 'endBefore', 'equalTo', 'limitToFirst', 'limitToLast']) {
    if (!params.has(name)) continue;
    if (q.by === undefined) throw new Refused(400, 'orderBy must be defined when other query parameters are defined');
    const [value, key] = readBound(name, params.get(name));
    if (q.by === '$key' && !name.startsWith('limit') && typeof value !== 'string') throw new Refused(400, 'Key queries need text values');
    q[name] = value;
    q[name + 'Key'] = key;
  }
  if (q.by === undefined) return null;
  if (typeof q.by !== 'string' || !q.by) throw new Refused(400, 'orderBy must be a valid JSON encoded path');
  if (q.limitToFirst && q.limitToLast) throw new Refused(400, 'Only one of limitToFirst and limitToLast may be specified');
  if (q.by !== '$key' && q.by !== '$priority' && rules[ns]) {
    const want = q.by === '$value' ? '.value' : q.by;
    if (![ruleAt(ns, path).node?.['.indexOn']].flat().includes(want)) {
      throw new Refused(400, `Index not defined, add ".indexOn": "${want}", for path "/${path.join('/')}", to the rules`);
    }
  }
  return q;
}
function select(value, q) {
  if (!q || !isTree(value)) return q ? null : value;
  const key = (k) => (q.by === '$key' ? k : q.by === '$value' ? value[k] : q.by === '$priority' ? null : at(value[k], split(q.by)));
  const cmp = q.by === '$key' ? byKey : byValue;
  let keys = Object.keys(value).sort((a, b) => cmp(key(a), key(b)) || byKey(a, b));
  const keep = (name, test) => {
    const name2 = q[name + 'Key'];
    if (name in q) keys = keys.filter((k) => test(cmp(key(k), q[name]) || (name2 === undefined ? 0 : byKey(k, name2))));
  };
  keep('startAt', (c) => c >= 0); keep('startAfter', (c) => c > 0); keep('endAt', (c) => c <= 0);
  keep('endBefore', (c) => c < 0); keep('equalTo', (c) => c === 0);
  if (q.limitToFirst) keys = keys.slice(0, q.limitToFirst);
  if (q.limitToLast) keys = keys.slice(-q.limitToLast);
  return keys.length ? bare(Object.fromEntries(keys.map((k) => [k, value[k]]))) : null;
}

// Access: .read and .write grant for everything below them; players write nothing that no .validate judges. Expressions see
// auth, now, $names, root as it is, and newData as it would be.
function ruleAt(ns, path) {
  let node = rules[ns] ? rules[ns].rules : null;
  const names = {}, grants = [node];
  for (const k of path) {
    const wild = isTree(node) ? Object.keys(node).find((n) => n[0] === '$') : undefined;
    if (isTree(node) && !(k in node) && wild) names[wild] = k;
    node = isTree(node) ? (k in node ? node[k] : wild ? node[wild] : null) : null;
    grants.push(node);
  }
  return { node, names, grants };
}
const seen = (v) => ({ val: () => v, exists: () => v !== null, isString: () => typeof v === 'string', isNumber: () => typeof v === 'number', child: (p) => seen(at(v, split(p))) });
const judges = new Map(); // by their text
function holds(rule, ns, names, auth, newData) {
  if (typeof rule !== 'string') return rule === true;
  const known = { ...names, auth, now: Date.now(), root: seen(databases.get(ns) ?? null), newData: seen(newData) };
  const text = `${Object.keys(known)}: ${rule}`;
  try {
    if (!judges.has(text)) judges.set(text, new Function(...Object.keys(known), `return (${rule})`));
    return judges.get(text)(...Object.values(known)) === true;
  } catch {
    return false;
  }
}
function allowed(ns, path, kind, auth) {
  if (!arg('rules') || (auth && auth.admin)) return true;
  const { names, grants } = ruleAt(ns, path); // a database that has none is nobody's
  return grants.some((n) => isTree(n) && holds(n[kind], ns, names, auth, null));
}
function valid(ns, path, value, auth) {
  if (!rules[ns] || (auth && auth.admin) || value === null) return true;
  const { node, names } = ruleAt(ns, path);
  if (isTree(node) && '.validate' in node) return !isTree(value) && holds(node['.validate'], ns, names, auth, value);
  return isTree(value) && Object.entries(value).every(([k, v]) => valid(ns, [...path, k], v, auth));
}
function isTooMuch(ns, path, change, auth) { // of what players write, at once or in one list: a changed client would never end
  const most = 1000;
  const isLong = (list) => isTree(list) && Object.keys(list).length > most;
  if (!rules[ns] || (auth && auth.admin)) return false;
  if (change.length > most || change.some(([, value]) => isLong(value))) return true;
  const now = changed(databases.get(ns) ?? null, path, change);
  const lists = new Set(); // each is counted once
  for (const [below, value] of change) {
    if (value !== null) lists.add(at(now, [...path, ...below].slice(0, -1)));
  }
  return [...lists].some(isLong);
}
function plays(uid, ns) { // the game server has let them in: anybody can make up guests
  const players = databases.get(ns.replace(/-[^-]*$/, '-data')) ?? null;
  return at(players, ['account', uid, 'create']) !== null;
}
function readAuth(req, params, ns) {
  if (isOwner(req)) return { admin: true };
  if (req.headers.authorization) throw new Refused(401, 'Only the owner may do that');
  const token = params.get('auth');
  if (!token) return null;
  const claims = claimsOf(token);
  if (!claims) throw new Refused(401, 'Could not parse auth token.');
  if (claims.exp * 1000 <= Date.now()) throw new Refused(401, 'Auth token is expired');
  return { uid: claims.sub, token: claims, until: claims.exp * 1000, plays: plays(claims.sub, ns) };
}

const mostBehind = 256 * 1024; // of what is new, in bytes: whoever doesn't read it would fill the memory
function emit(s, event, data) {
  if (s.res.writableLength > s.first + mostBehind) cut(s);
  if (!s.res.destroyed) s.res.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
}
function end(s, event, data) { streams.delete(s); clearTimeout(s.timer); if (event) emit(s, event, data); s.res.end(); }
function cut(s) {
  streams.delete(s);
  s.res.destroy();
}
function commit(ns, path, change, isPatch) {
  const old = databases.get(ns) ?? null;
  const now = changed(old, path, change);
  databases.set(ns, now);
  for (const s of streams) {
    if (s.ns !== ns) continue;
    try {
      tell(s, old, now, path, change, isPatch);
    } catch (e) { // it is written, and the others hear of it
      console.error(e);
      cut(s);
    }
  }
}
function tell(s, old, now, path, change, isPatch) {
  const before = at(old, s.path);
  const after = at(now, s.path);
  if (before === after) return;
  if (s.query) { // a query reports whole children that came, changed or left
    const a = select(before, s.query) || {};
    const b = select(after, s.query) || {};
    for (const k of new Set([...Object.keys(a), ...Object.keys(b)])) {
      if (a[k] !== b[k]) emit(s, 'put', { path: '/' + k, data: shown(b[k] ?? null) });
    }
    return;
  }
  if (!s.path.every((k, i) => path[i] === k)) {
    emit(s, 'put', { path: '/', data: shown(after) });
    return;
  }
  const where = '/' + path.slice(s.path.length).join('/');
  if (isPatch) {
    emit(s, 'patch', { path: where, data: Object.fromEntries(change.map(([below, v]) => [below.join('/'), shown(v)])) });
  } else {
    emit(s, 'put', { path: where, data: shown(change[0][1]) });
  }
}

// One entry a place: what lies below another one is written into that. A deletion counts where the seed has something.
function remember(ns, path, value, isServers, copies) { // true: the file has to know
  if (!keep) return false;
  const place = [ns, ...path].join('/');
  const above = placesAbove(place).find((k) => written.has(k));
  const below = entriesBelow.has(place) ? [...written.keys()].filter((k) => k.startsWith(`${place}/`)) : [];
  if (isServers && (value !== null || !(above || below.length || written.has(place)))) return false;
  for (const k of [place, ...below]) forget(k);
  if (above) {
    written.set(above, put(written.get(above), split(place.slice(above.length)), value, copies));
  } else if (value !== null || (!isServers && at(seed[ns] ?? null, path) !== null)) {
    written.set(place, value);
    countBelow(place, 1);
  }
  return true;
}
function forget(place) {
  if (written.delete(place)) countBelow(place, -1);
}
function placesAbove(place) {
  const names = place.split('/');
  return names.slice(1).map((_, i) => names.slice(0, i + 1).join('/'));
}
function countBelow(place, change) {
  for (const above of placesAbove(place)) {
    const count = (entriesBelow.get(above) ?? 0) + change;
    if (count) entriesBelow.set(above, count);
    else entriesBelow.delete(above);
  }
}
function saveWritten() {
  const file = fs.openSync(`${keep}.new`, 'w', 0o600);
  fs.writeFileSync(file, JSON.stringify(Object.fromEntries(written)));
  fs.fsyncSync(file);
  fs.closeSync(file);
  fs.renameSync(`${keep}.new`, keep);
}

const ALPHABET = '-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz';
let lastPush = 0;
function pushKey() {
  let t = lastPush = Math.max(Date.now(), lastPush + 1), key = '';
  for (let i = 0; i < 8; i++, t = Math.floor(t / 64)) key = ALPHABET[t % 64] + key;
  for (let i = 0; i < 12; i++) key += ALPHABET[Math.floor(Math.random() * 64)];
  return key;
}

function serve(req, res, body) {
  if (req.headers.origin) throw new Refused(403, 'No web page may steer the local servers');
  const url = new URL(req.url, 'http://peer'), params = url.searchParams;
  const answer = (status, value) => { res.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' }); res.end(status === 204 ? undefined : JSON.stringify(value)); };
  const json = () => { try { return JSON.parse(body); } catch { throw new Refused(400, 'Invalid data; couldn\'t parse JSON object, array, or value.'); } };
  if (url.pathname.startsWith('/.peer/')) {
    if (req.method !== 'POST' || !isOwner(req)) throw new Refused(403, 'Only the owner may steer this server');
    const what = url.pathname.slice(7);
    if (what === 'fail') faults.push({ count: 1, ...json() });
    else if (what === 'drop') for (const s of [...streams]) cut(s);
    else if (what === 'revoke') for (const s of [...streams]) end(s, 'auth_revoked', 'credential is no longer valid');
    return answer(200, { streams: streams.size });
  }
  if (!url.pathname.endsWith('.json')) throw new Refused(404, 'Not Found');
  const ns = params.get('ns') || (req.headers.host || '').split(/[.:]/)[0];
  const path = named(url.pathname.slice(0, -5), decodeURIComponent);
  const fault = faults.find((f) => f.count > 0 && (!f.method || f.method === req.method) && ('/' + path.join('/')).startsWith(f.path || '/'));
  if (fault) { fault.count--; if (!fault.status) return req.socket.destroy(); throw new Refused(fault.status, 'Injected fault'); }
  const auth = readAuth(req, params, ns), value = () => at(databases.get(ns) ?? null, path);
  const need = (is) => { if (!is) throw new Refused(401, 'Permission denied'); };
  const write = (change, isPatch) => { // all of it or nothing
    const places = change.map(([below, v]) => [[...path, ...below], v]);
    need(!isTooMuch(ns, path, change, auth));
    need(allowed(ns, path, '.write', auth) || places.every(([p]) => allowed(ns, p, '.write', auth)));
    need(places.every(([p, v]) => valid(ns, p, v, auth)));
    commit(ns, path, change, isPatch);
    if (auth && !auth.admin && !auth.plays) return; // anybody can make up guests without end
    const isServers = req.headers['user-agent'] === 'game-server';
    const copies = new WeakSet();
    const news = places.filter(([p, v]) => remember(ns, p, v, isServers, copies));
    if (news.length) saveWritten();
  };
  const done = (v) => (params.get('print') === 'silent' ? answer(204) : answer(200, v));
  if (req.method === 'GET') {
    need(allowed(ns, path, '.read', auth));
    const query = readQuery(params, path, ns);
    if ((req.headers.accept || '').includes('text/event-stream')) {
      res.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8', 'Cache-Control': 'no-cache' });
      const s = { ns, path, query, res, first: 0 };
      streams.add(s);
      res.on('close', () => { streams.delete(s); clearTimeout(s.timer); });
      if (auth && auth.until) s.timer = setTimeout(() => end(s, 'auth_revoked', 'credential is no longer valid'), Math.min(auth.until - Date.now(), 2 ** 31 - 1));
      emit(s, 'put', { path: '/', data: shown(select(value(), query)) });
      s.first = res.writableLength; // however much is there, everybody may hear it once
      return;
    }
    const v = select(value(), query);
    return done(params.get('shallow') === 'true' && isTree(v) ? Object.fromEntries(Object.keys(v).map((k) => [k, isTree(v[k]) ? true : v[k]])) : shown(v));
  }
  if (req.method === 'PUT') { const v = clean(json()); write([[[], v]]); return done(shown(v)); }
  if (req.method === 'DELETE') { write([[[], null]]); return done(null); }
  if (req.method === 'POST') { const k = pushKey(), v = clean(json()); write([[[k], v]]); return done({ name: k }); }
  if (req.method === 'PATCH') {
    const data = json();
    if (!isTree(data) || Array.isArray(data)) throw new Refused(400, 'Invalid data; couldn\'t parse JSON object.');
    write(Object.entries(data).map(([k, v]) => [named(k), clean(v)]), true);
    return done(data);
  }
  throw new Refused(405, 'Method not allowed');
}

for (const [ns, value] of Object.entries(seed)) databases.set(ns, clean(value));
const copies = new WeakSet();
for (const [place, value] of written) {
  const [ns, ...path] = place.split('/');
  databases.set(ns, put(databases.get(ns) ?? null, path, value, copies));
}
function refuse(res, e) {
  const isAskedWrongly = e instanceof URIError || e.code === 'ERR_INVALID_URL';
  const status = e.status || (isAskedWrongly ? 400 : 500);
  if (status === 500) console.error(e);
  if (res.headersSent) {
    res.destroy(); // what has begun can only end
    return;
  }
  res.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  res.end(JSON.stringify({ error: status === 500 ? 'Internal error' : e.message }));
}

// Players' writes take turns, and between two of them everybody's reads are answered: who sends many waits for their own.
const waiting = new Map(); // by player
function takeTurn(player, write) {
  if (!waiting.size) setImmediate(nextTurn);
  if (!waiting.has(player)) waiting.set(player, []);
  waiting.get(player).push(AsyncResource.bind(write));
}
function nextTurn() {
  const [player, writes] = waiting.entries().next().value;
  waiting.delete(player);
  writes.shift()();
  if (writes.length) waiting.set(player, writes); // behind the others
  if (waiting.size) setImmediate(nextTurn);
}
function writerOf(req) {
  const token = new URLSearchParams(req.url.split('?')[1]).get('auth');
  return token && claimsOf(token)?.sub;
}

listen(+arg('port', 9000), (req, res) => {
  if (isTooLong(req)) {
    res.writeHead(413, { Connection: 'close' }).end();
    return;
  }
  const parts = [];
  req.on('data', (part) => parts.push(part));
  const answer = () => {
    try {
      serve(req, res, Buffer.concat(parts).toString());
    } catch (e) {
      refuse(res, e);
    }
  };
  req.on('end', () => {
    if (req.method === 'GET' || isOwner(req)) answer();
    else takeTurn(writerOf(req), answer);
  });
});
setInterval(() => { for (const s of streams) emit(s, 'keep-alive', null); }, 30000).unref();
