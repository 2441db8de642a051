import { type RawMatch, runAllDetectors } from '../detectors/runAllDetectors.ts';

interface Content {
  content: Uint8Array;
  includeLowSeverity: boolean;
}

/** Finds secrets and personal data in a text; nothing at all is answered for what is none. */
export function examineContent({ content, includeLowSeverity }: Content): RawMatch[] | undefined {
  return isBinary(content) ? undefined : runAllDetectors(content, 0, { includeLowSeverity });
}

/** Whether more than a few of the first bytes are such as no text has. */
function isBinary(content: Uint8Array): boolean {
  const start = content.subarray(0, 4096);
  const odd = start.filter((byte) => byte <= 8 || (byte >= 14 && byte <= 31 && byte !== 27));
  return odd.length > start.length * 0.05;
}
