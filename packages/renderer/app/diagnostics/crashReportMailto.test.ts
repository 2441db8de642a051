/*
 * Reads the mail links back into address, subject and body and checks what they hold: how far the
 * stacks are cut, what is said without an error, what is redacted, and the length limit on
 * Windows.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { buildCrashReportMailto } from './crashReportMailto.ts';

afterEach(() => vi.unstubAllGlobals());

function mailOf(link: string) {
  const { pathname, searchParams } = new URL(link);
  return { to: pathname, subject: searchParams.get('subject')!, body: searchParams.get('body')! };
}

/**
 * Its stack has 50 lines, the message and the frames draw2 to draw50, set by hand so that it does
 * not vary with the engine.
 */
function crash(message: string): TypeError {
  const at = (line: number) =>
    `    at draw${line} (https://corvane.localhost/assets/index-Cq3x9.js:8:${line}0417)`;
  const stack = [`TypeError: ${message}`, ...Array.from({ length: 49 }, (_, line) => at(line + 2))].join(
    '\n',
  );
  return Object.assign(new TypeError(message), { stack });
}

/**
 * Begins with a line break, so the first of the 15 lines kept is empty and 14 parts remain.
 */
const componentStack = Array.from({ length: 30 }, (_, line) => `\n    at Part${line + 1}`).join('');

it('fills the mail with the beginning of both stacks', () => {
  const { to, subject, body } = mailOf(buildCrashReportMailto(crash('x is undefined'), { componentStack }));
  expect([to, subject]).toEqual(['support@corvane.example', 'Corvane crash report: TypeError']);
  expect(body).toContain(
    '— Error:\nTypeError: x is undefined\n\n— Stack:\nTypeError: x is undefined\n    at draw2',
  );
  // Twenty lines are kept and the message takes the first, which leaves draw2 to draw20.
  expect(body.match(/at draw\d+/g)).toHaveLength(19);
  expect(body.match(/at Part\d+/g)).toHaveLength(14);
  expect(body).toMatch(/— Component stack:\n {4}at Part1\n/);
});

it('says what is unknown of a crash without an error', () => {
  const { subject, body } = mailOf(buildCrashReportMailto(undefined));
  expect(subject).toBe('Corvane crash report');
  expect(body).toMatch(/— Error:\nunknown\n\n— Stack:\nunavailable$/);
});

it('leaves out secrets, and half a character that could not be encoded', () => {
  const secret = 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY';
  // Half of a surrogate pair would make encodeURIComponent throw; toWellFormed turns it into
  // U+FFFD first.
  const message = `cut \ud83d off; secretAccessKey=${secret} in /home/maria/keys; GET https://nas.example/b/x.jpg`;
  const { body } = mailOf(buildCrashReportMailto(crash(message), null, ['https://nas.example']));
  expect(body).toContain('cut \ufffd off; secretAccessKey=[redacted] in [path]');
  expect(body).toContain('https://nas.example/[bucket]/[key]');
  expect(body).not.toMatch(/wJalr|maria/);
});

it('makes no link that Windows would refuse', () => {
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36' });
  // Each of these Japanese characters takes nine characters once encoded. The cut falls between
  // whole characters, so the link ends at the limit or just short of it.
  const link = buildCrashReportMailto(crash('空のバケット'), { componentStack });
  expect(link.length).toBeGreaterThan(1_900);
  expect(link.length).toBeLessThanOrEqual(2_000);
  expect(mailOf(link).body).toContain('at draw5');
});
