import { isObviousDummy, isPrivateOrLocalIPv4, luhnOk } from './checks.ts';
import type { Detector, Hit } from './detector.ts';
import { hide, maskSecret } from './masking.ts';
import { findEmailAddresses, findWebTokens } from './tokens.ts';

/**
 * Each takes a time that grows with the text and not faster, whatever somebody has written into it. A pattern must not look at
 * the same characters again from each place in them.
 */
export const detectors: readonly Detector[] = [
  {
    category: 'secret_aws_access_key',
    detector: 'AWS access key ID',
    severity: 'high',
    find: matching(
      /\b(?:AKIA|ASIA|AGPA|AIDA|AROA|AIPA|ANPA|ANVA|ASCA|APKA)[A-Z0-9]{16}\b/g,
      ([id]) => !isObviousDummy(id) && maskSecret(id),
    ),
  },
  {
    category: 'secret_aws_secret_key',
    detector: 'AWS secret access key',
    severity: 'high',
    find: findSecretAccessKeys,
  },
  {
    category: 'secret_github_token',
    detector: 'GitHub access token',
    severity: 'high',
    find: matching(/\bgh[pousr]_[A-Za-z0-9]{36,}\b/g, ([token]) => maskSecret(token)),
  },
  {
    category: 'secret_slack_token',
    detector: 'Slack token',
    severity: 'high',
    find: matching(/\bxox[baprs]-[A-Za-z0-9-]{10,}\b/g, ([token]) => maskSecret(token)),
  },
  { category: 'secret_jwt', detector: 'JSON Web Token', severity: 'medium', find: findWebTokens },
  {
    category: 'secret_private_key',
    detector: 'Private key (PEM)',
    severity: 'high',
    find: matching(
      /-----BEGIN (?:(?:RSA|EC|DSA|OPENSSH|ENCRYPTED|PGP) )?PRIVATE KEY(?: BLOCK)?-----/g,
      ([line]) => line,
    ),
  },
  {
    category: 'pii_ssn',
    detector: 'US Social Security Number',
    severity: 'high',
    find: matching(
      /\b(?!000|666|9)\d{3}-(?!00)\d\d-(?!0000)(\d{4})\b/g,
      ([, lastDigits]) => `XXX-XX-${lastDigits}`,
    ),
  },
  {
    category: 'pii_credit_card',
    detector: 'Credit card (Luhn-valid)',
    severity: 'high',
    find: matching(/\b(?:\d[ -]?){12,18}\d\b/g, ([number]) => {
      const digits = number.replace(/[ -]/g, '');
      return luhnOk(digits) && `****-****-****-${digits.slice(-4)}`;
    }),
  },
  {
    category: 'secret_generic_password',
    detector: 'Inline password assignment',
    severity: 'medium',
    find: matching(
      // Up to four bytes for a character.
      /(?:password|passwd|pwd)[\t-\r ]*[:=][\t-\r ]*["']([^"'\t-\r ]{6,320})["']/gi,
      ([, value = '']) => {
        const { length } = Array.from(Buffer.from(value, 'latin1').toString());
        // People use the same beginning or end in other passwords.
        return length >= 6 && length <= 80 && !isObviousDummy(value) && hide(length);
      },
    ),
  },
  { category: 'pii_email', detector: 'Email address', severity: 'low', find: findEmailAddresses },
  {
    category: 'pii_phone',
    detector: 'Phone number',
    severity: 'low',
    find: matching(
      /(?:\+?1[\t-\r .-]?)?\(?\d{3}\)?[\t-\r .-]\d{3}[\t-\r .-](\d{4})\b/g,
      ([, lastDigits]) => `***-***-${lastDigits}`,
    ),
  },
  {
    category: 'pii_ipv4',
    detector: 'Public IPv4 address',
    severity: 'low',
    find: matching(/\b\d{1,3}(?:\.\d{1,3}){3}\b/g, ([address]) => !isPrivateOrLocalIPv4(address) && address),
  },
];

/** Finds what a pattern matches, unless there is nothing to show of it. */
function matching(
  pattern: RegExp,
  toEvidence: (match: RegExpExecArray) => string | false,
): (bytes: string) => Iterable<Hit> {
  return function* (bytes) {
    for (const match of bytes.matchAll(pattern)) {
      const evidence = toEvidence(match);
      if (evidence) yield { position: match.index, evidence };
    }
  };
}

const keyLength = 40;
/** A secret key looks like any other text in Base64. Its name stands before it. */
const keyName = /aws[_-]?secret|secret[_-]?access[_-]?key/i;
const longestGap = 200;

function* findSecretAccessKeys(bytes: string): Iterable<Hit> {
  if (!keyName.test(bytes)) return;
  // What stands before an equals sign is a name.
  for (const { 0: run, index } of bytes.matchAll(/(?<![A-Za-z0-9/+])[A-Za-z0-9/+]{38,}={0,2}/g)) {
    for (let position = index; position + keyLength <= index + run.length; position += keyLength) {
      const key = bytes.slice(position, position + keyLength);
      const before = bytes.slice(Math.max(0, position - longestGap), position);
      if (!isObviousDummy(key) && keyName.test(before)) yield { position, evidence: maskSecret(key) };
    }
  }
}
