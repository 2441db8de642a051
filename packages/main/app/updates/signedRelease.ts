import { type KeyLike, sign, verify } from 'node:crypto';

/** What the makers of the program say about a release for one kind of computer. */
export interface Release {
  version: string;
  /** The kind of computer, such as "linux-x64". */
  platform: string;
  /** The length of its archive in bytes. */
  size: number;
  /** Of its archive, in hexadecimal digits. */
  sha256: string;
}

/** The two files of a release, as they are called where releases are published. */
export const releaseFiles = {
  /** The same name for every version, so that the latest can be asked for. */
  record: (platform: string) => `corvane-${platform}.json`,
  archive: ({ version, platform }: Pick<Release, 'version' | 'platform'>) =>
    `corvane-${version}-${platform}.tar.gz`,
};

/** Writes down a release so that nobody can change a word of it. */
export function signRelease(release: Release, privateKey: KeyLike): string {
  const text = JSON.stringify(release);
  return JSON.stringify({ text, signature: sign(null, Buffer.from(text), privateKey).toString('base64') });
}

/** What was written down, or nothing when it was not signed with the private key that belongs to this public one. */
export function readSignedRelease(record: string, publicKey: KeyLike): Release | undefined {
  try {
    const { text, signature } = JSON.parse(record) as { text: string; signature: string };
    const isSigned = verify(null, Buffer.from(text), publicKey, Buffer.from(signature, 'base64'));
    return isSigned ? (JSON.parse(text) as Release) : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a release comes after a version. One that is only to be tried out, such as 1.2.0-beta, never does. */
export function isNewer({ version }: Pick<Release, 'version'>, than: string): boolean {
  return /^\d+\.\d+\.\d+$/.test(version) && version.localeCompare(than, 'en', { numeric: true }) > 0;
}
