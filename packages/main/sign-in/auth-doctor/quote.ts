import { homedir } from 'node:os';
import { redactSecrets } from '@corvane/bridge/app/redaction/index.ts';

/** Compatible servers have key ids of many kinds; a time may look like one. */
const keyId = /\b(?!\d{8}T\d{6}Z)(?=[a-z]*\d)(?=\d*[a-z])[a-z\d]{16,}\b/gi;

/** What somebody else has said, as it may be shown: secrets, whole key ids and MFA codes can stand in it. */
export function quote(message: string, hidden: readonly (string | undefined)[] = []): string {
  const known = hidden.filter((secret) => !!secret) as string[];
  const text = known.reduce((rest, secret) => rest.replaceAll(secret, '[redacted]'), message);
  return redactSecrets(text, homedir())
    .replace(/\b\d{6}\b/g, '[code]')
    .replace(keyId, (id) => `${id.slice(0, 4)}…${id.slice(-4)}`);
}
