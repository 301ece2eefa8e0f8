// The emulator without the tool around it, and with the calls alone that our sign-in needs. Getting ready for all
// others, for each one's optional parameters, and for each before it is called, would cost several seconds at every
// start.
'use strict';
const jwt = require('jsonwebtoken');
const api = require('exegesis-express');
const { middleware } = api;
api.middleware = (spec, options) => middleware(spec, { ...options, lazyCompileValidationSchemas: true });
const { createApp } = require('firebase-tools/lib/emulator/auth/server');
const { paths } = require('firebase-tools/lib/emulator/auth/apiSpec').default;
const { accounts, projects } = require('firebase-tools/lib/emulator/auth/operations').authOperations.identitytoolkit;
const { AgentProjectState, decodeRefreshToken, encodeRefreshToken } = require('firebase-tools/lib/emulator/auth/state');
const { assert } = require('firebase-tools/lib/emulator/auth/errors');
const { arg, word, seal, isSealed, claimsOf } = require('../peer');
const players = require('./players');

// ---------------------------------------------------------------- what it answers

const inProject = '/v1/projects/{targetProjectId}/accounts:';
const needed = new Set([
  '/v1/token',
  '/v1/accounts:createAuthUri',
  '/v1/accounts:delete',
  '/v1/accounts:lookup',
  '/v1/accounts:signInWithCustomToken',
  '/v1/accounts:signInWithIdp',
  '/v1/accounts:signInWithPassword',
  '/v1/accounts:signUp',
  `${inProject}batchCreate`,
  `${inProject}delete`,
  `${inProject}update`,
]);
for (const path of Object.keys(paths)) {
  if (needed.has(path)) delete paths[path].parameters;
  else delete paths[path];
}

// It has pages, too, one of them with everybody's address, and older names for the same calls: nobody gets there.
function isNeeded(url) {
  const path = url.split('?')[0].replace(/^\/(identitytoolkit|securetoken)\.googleapis\.com/, '');
  return needed.has(path.replace(/^\/v1\/projects\/[^/]+\/accounts:/, inProject));
}

// ---------------------------------------------------------------- seals

// It believes whatever a token says: here each has a seal.
const { sign } = jwt;
jwt.sign = (claims, _, options) => sign(claims, word, { ...options, algorithm: 'HS256' });
jwt.decode = (token) => {
  const payload = claimsOf(token);
  if (!payload || payload.exp * 1000 <= Date.now()) return null;
  project.knowAgain(payload.sub);
  return { header: { alg: 'none' }, payload };
};

const mostStrangers = +arg('strangers', 10000);
const providers = ['google.com', 'apple.com'];

// '': the words that renew a token have no seal.
function ownerOf(words) {
  try {
    const { seal: by, ...record } = decodeRefreshToken(words);
    return isSealed(JSON.stringify(record), by) ? record.localId : '';
  } catch {
    return '';
  }
}

class Project extends AgentProjectState {
  strangers = new Set(); // who has never come into the game, the oldest first: anybody can make up guests without end

  createUserWithLocalId(id, about) {
    const user = super.createUserWithLocalId(id, about);
    if (user) this.strangers.add(id);
    if (this.strangers.size > mostStrangers) this.forget(this.strangers.values().next().value);
    return user;
  }
  forget(id) {
    this.strangers.delete(id);
    super.deleteUser(this.getUserByLocalId(id));
  }
  // Who is there stays as they are.
  knowAgain(id) {
    const now = String(Date.now());
    if (!players.hasLeft(id)) this.createUserWithLocalId(id, { createdAt: now, lastLoginAt: now });
  }
  overwriteUserWithLocalId(id, about) {
    this.strangers.delete(id); // the game server names them
    const validSince = '0'; // else no token from before this second, nor any once the clock has been set back
    return super.overwriteUserWithLocalId(id, { ...about, validSince });
  }
  deleteUser(user) {
    this.forget(user.localId);
    players.leave(user.localId);
  }
  updateUserProviderInfo(user, added, removed) {
    for (const { providerId } of added) {
      const before = user.providerUserInfo?.find((info) => info.providerId === providerId);
      if (before) this.userIdForProviderRawId.get(providerId)?.delete(before.rawId); // it would stay for good
    }
    return super.updateUserProviderInfo(user, added, removed);
  }
  createRefreshTokenFor(...asked) {
    const record = decodeRefreshToken(super.createRefreshTokenFor(...asked));
    return encodeRefreshToken({ ...record, seal: seal(JSON.stringify(record)) });
  }
  validateRefreshToken(token) {
    const owner = ownerOf(token);
    if (owner) this.knowAgain(owner);
    const known = super.validateRefreshToken(token);
    // A word that no device knows: at the one for a player who is gone it would forget its guest.
    assert(owner || players.mayComeBare(known.user.localId), 'NOT_SEALED');
    return known;
  }
  getUserByProviderRawId(provider, id) {
    // Of "password" and "phone" the id is an address that friends know; others are made up.
    assert(providers.includes(provider), 'INVALID_PROVIDER_ID');
    return super.getUserByProviderRawId(provider, id);
  }
  getTenantProject() {
    assert(false, 'INVALID_TENANT_ID'); // one without seals
  }
}
const name = 'demo-mino';
const project = new Project(name);
project.oneAccountPerEmail = false; // else whoever names a friend's address to a provider gets in as them

const { lookup, signInWithCustomToken } = accounts;
accounts.lookup = (state, asked, ctx) => {
  const found = lookup(state, asked, ctx);
  if (asked.idToken) players.hasSealNow(found.users[0].localId);
  return found;
};
accounts.signInWithCustomToken = (state, asked, ctx) => {
  assert(ctx.security.Oauth2, 'INVALID_CUSTOM_TOKEN'); // it only says who one wants to be
  return signInWithCustomToken(state, asked);
};
const { delete: deleteAccount, update } = projects.accounts;
projects.accounts.delete = (state, asked, ctx) => {
  players.leaveForGood(asked.localId); // by the game server, so of those who have played
  return deleteAccount(state, asked, ctx);
};
projects.accounts.update = (state, asked, ctx) => {
  project.strangers.delete(asked.localId); // the game server has let them in
  return update(state, asked, ctx);
};

// Whose token or renewing words somebody brings; '' for all who have never come into the game; null: a made-up token.
function playerOf(body) {
  const token = body.match(/"idToken":\s*"([^"]+)"/)?.[1];
  const claims = token && claimsOf(token);
  if (claims === null) return null;
  const words = new URLSearchParams(body).get('refresh_token');
  const id = claims ? claims.sub : words && ownerOf(words);
  return id && project.getUserByLocalId(id) && !project.strangers.has(id) ? id : '';
}
// Whichever project somebody names, there is one: others would have no seals.
const createEmulator = () => createApp(name, undefined, { get: () => project });

module.exports = { createEmulator, isNeeded, playerOf };
