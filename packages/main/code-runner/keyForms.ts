import type { Secret } from '@corvane/bridge/connections/secret.ts';

/** What a run signs with. */
export interface RunKeys extends Secret {
  accessKeyId: string;
}

/** One way in which a key can stand in a text. */
export interface KeyForm {
  /** The source of a regular expression. */
  pattern: string;
  /** How many characters it can match. */
  length: number;
  /** Stands there instead of it afterwards. Without one it stays. */
  marker?: string;
}

/** A key as it is written, of which the beginning alone is one too when the text breaks off there. */
export interface WrittenKey {
  text: string;
  marker: string;
}

interface KeyForms {
  forms: KeyForm[];
  written: WrittenKey[];
}

/** Each key exactly as it is. */
export function exactForms(keys: RunKeys): KeyForms {
  const marker = '***REDACTED***';
  const values = namedKeys(keys).map(([, value]) => value);
  return {
    forms: [
      ...linkForms(keys),
      ...values.map((value) => ({ pattern: RegExp.escape(value), length: value.length, marker })),
    ],
    written: values.map((text) => ({ text, marker })),
  };
}

/** Each key in any case, in Base64, and by its last characters. */
export function everyForm(keys: RunKeys): KeyForms {
  const all: KeyForms = { forms: linkForms(keys), written: [] };
  for (const [name, value] of namedKeys(keys)) {
    const base64 = Buffer.from(value).toString('base64').replace(/=+$/, '');
    const partial = `***REDACTED_${name}_PARTIAL***`;
    all.forms.push(
      { pattern: inAnyCase(value), length: value.length, marker: `***REDACTED_${name}***` },
      // The URL-safe form of a key differs only in its missing padding.
      {
        pattern: `${inAnyCase(base64)}={0,2}`,
        length: base64.length + 2,
        marker: `***REDACTED_${name}_B64***`,
      },
    );
    if (value.length >= 12) {
      all.forms.push({ pattern: RegExp.escape(value.slice(-8)), length: 8, marker: partial });
    }
    all.written.push({ text: value, marker: partial }, { text: base64, marker: partial });
  }
  return all;
}

/** Shorter ones are no keys, and would be found everywhere. */
function namedKeys({ accessKeyId, secretAccessKey, sessionToken = '' }: RunKeys): [string, string][] {
  const keys: [string, string][] = [
    ['ACCESS_KEY', accessKeyId],
    ['SECRET_KEY', secretAccessKey],
    ['SESSION_TOKEN', sessionToken],
  ];
  return keys.filter(([, value]) => value.length >= 4);
}

/** A presigned link names the key id and the token, and works only with them. Neither signs anything else. */
function linkForms({ accessKeyId, sessionToken }: RunKeys): KeyForm[] {
  const parameters = [
    ['X-Amz-Credential', accessKeyId],
    ['AWSAccessKeyId', accessKeyId],
    ['X-Amz-Security-Token', sessionToken],
  ];
  return parameters.flatMap(([name, value]) => {
    if (!value) return [];
    const parameter = `${name}=${encodeURIComponent(value)}`;
    return [{ pattern: `[?&]${inAnyCase(parameter)}`, length: parameter.length + 1 }];
  });
}

function inAnyCase(text: string): string {
  return `(?i:${RegExp.escape(text)})`;
}
