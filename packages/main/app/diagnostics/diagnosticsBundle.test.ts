/*
 * Compares the diagnostics text as a whole with what is expected, then checks its parts that
 * depend on a choice: the empty sections, the release channel and the word for the sign-in. The
 * cases share one input with nothing to report, and override what they need.
 */
import { expect, it } from 'vitest';
import { authMethodKind, buildDiagnosticsBundle, channelOf } from './diagnosticsBundle.ts';

const input = {
  appVersion: '2.6.0-beta.3',
  packaged: true,
  platform: 'linux',
  osRelease: '6.1.0',
  arch: 'x64',
  shellVersion: 'Chrome/156.0.7',
  runtimeVersion: '24.24.0',
  webEngineVersion: '156.0.0.0',
  uptimeSeconds: 93_725.9,
  generatedAt: new Date('2026-12-25T17:57:26.123Z'),
  authMethod: 'compatible',
  profileCount: 2,
  errors: [],
  suppressedLogCount: 0,
  logLines: [],
  flags: {},
  homeDir: '/home/maria',
  customEndpoints: ['https://files.example.org'],
};

it('writes everything in its order, redacted', () => {
  const error = {
    timestamp: '2026-12-25T17:57:20.000Z',
    source: 'renderer',
    kind: 'boundary',
    message: 'Error: drawing failed\nagain',
    stack: 'Error: drawing failed\n    at draw (index.js:1:2)',
  } as const;
  // The second error has an empty stack, so it must take up one line without an indented part. The
  // flags are given out of order to show that they are sorted by name.
  const text = buildDiagnosticsBundle({
    ...input,
    errors: [error, { ...error, message: 'again', stack: '' }],
    suppressedLogCount: 7,
    logLines: ['[info] GET https://files.example.org/holidays/beach.jpg', 'secretAccessKey=hunter2'],
    flags: { theme: 'dark', Big: 1e21, essentialsMode: true },
  });
  // The log line keeps the server's name but loses bucket and key, as the server is among the
  // custom endpoints. The error's message keeps its line break, and only the stack is indented.
  expect(text).toBe(`Corvane diagnostics
Generated: 2026-12-25T17:57:26.123Z
App version: 2.6.0-beta.3
Channel: beta
OS: linux 6.1.0 (x64)
Shell: Chrome/156.0.7  Node.js: 24.24.0  Web engine: 156.0.0.0
Uptime: 26h 2m 5s
Auth method: compatible
Saved profiles: 2

Feature flags:
  Big: 1e+21
  essentialsMode: true
  theme: dark

Recent errors (last 2, 7 not written to the log because of rate limiting):
2026-12-25T17:57:20.000Z [renderer/boundary] Error: drawing failed
again
    Error: drawing failed
        at draw (index.js:1:2)
2026-12-25T17:57:20.000Z [renderer/boundary] again

Log tail (last 2 lines):
[info] GET https://files.example.org/[bucket]/[key]
secretAccessKey=[redacted]

Keys, tokens, emails, account IDs, ARNs and file paths are removed from this report. Bucket and object names in log lines may remain, as may an account ID written without an account label — review the text before sending. Nothing is sent automatically.`);
});

it('says so when there is nothing to report', () => {
  const text = buildDiagnosticsBundle(input);
  expect(text).toContain('Feature flags:\n  (none reported)\n\nRecent errors (last 0):\n(none)\n');
  expect(text).toContain('Log tail (last 0 lines):\n(log file unavailable)\n');
});

// Digits at the end are cut off, so “rc1” becomes “rc”, but a label of digits alone stays whole.
// Of “beta-x” only the part before the second hyphen counts.
it.each([
  ['2.6.0', 'stable'],
  ['2.6.0-beta.3', 'beta'],
  ['2.6.0-rc1', 'rc'],
  ['2.6.0-7', '7'],
  ['2.6.0-beta-x', 'beta'],
])('finds the channel of %s', (version, channel) => {
  expect(channelOf(version, true)).toBe(channel);
  expect(channelOf(version, false)).toBe(`${channel} (unpackaged dev build)`);
});

// The first two cases differ only in the server: a compatible one decides the word, whatever the
// mode.
it.each([
  [{ authMode: 'accessKey', compatibleEndpoint: true }, 'compatible'],
  [{ authMode: 'accessKey', compatibleEndpoint: false }, 'static'],
  [{ authMode: 'sso', compatibleEndpoint: false }, 'sso'],
  [{ authMode: null, compatibleEndpoint: false }, 'none'],
] as const)('calls the sign-in %o "%s"', (session, kind) => {
  expect(authMethodKind(session)).toBe(kind);
});
