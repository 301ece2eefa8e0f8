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
const { word, seal, isSealed, claimsOf } = require('../peer');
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
  return payload && payload.exp * 1000 > Date.now() ? { header: { alg: 'none' }, payload } : null;
};

class Project extends AgentProjectState {
  createRefreshTokenFor(...asked) {
    const record = decodeRefreshToken(super.createRefreshTokenFor(...asked));
    return encodeRefreshToken({ ...record, seal: seal(JSON.stringify(record)) });
  }
  deleteUser(user) {
    super.deleteUser(user);
    players.gone.add(user.localId);
  }
  validateRefreshToken(token) {
    const { seal: by, ...record } = decodeRefreshToken(token);
    const isOurs = isSealed(JSON.stringify(record), by);
    if (isOurs && !players.gone.has(record.localId)) {
      const now = String(Date.now());
      this.createUserWithLocalId(record.localId, { createdAt: now, lastLoginAt: now }); // unless they are there
    }
    const known = super.validateRefreshToken(token);
    // A word that no device knows: at the one for a player who is gone it would forget its guest.
    assert(isOurs || players.mayComeBare(record.localId), 'NOT_SEALED');
    return known;
  }
  getUserByProviderRawId(provider, id) {
    // Of "password" and "phone" the id is an address that friends know.
    assert(/\./.test(provider), 'INVALID_PROVIDER_ID');
    return super.getUserByProviderRawId(provider, id);
  }
  getTenantProject() {
    assert(false, 'INVALID_TENANT_ID'); // one without seals
  }
}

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
const deleteAccount = projects.accounts.delete;
projects.accounts.delete = (state, asked, ctx) => {
  players.leaveForGood(asked.localId); // by the game server, so of those who have played
  return deleteAccount(state, asked, ctx);
};

function createEmulator() {
  const name = 'demo-mino';
  const project = new Project(name);
  project.oneAccountPerEmail = false; // else whoever names a friend's address to a provider gets in as them
  return createApp(name, undefined, new Map([[name, project]]));
}

module.exports = { createEmulator, isNeeded };
