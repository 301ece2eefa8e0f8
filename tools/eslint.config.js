// What the form of the JavaScript doesn't show: one statement does one thing.
module.exports = [
  {
    rules: {
      'no-sequences': 'error',
      'no-unused-expressions': 'error',
      'no-unused-vars': 'error',
      'one-var': ['error', 'never'],
      'prefer-const': 'error',
    },
  },
];
