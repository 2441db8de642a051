/*
 * A vault is a folder of files in the open "age" format. Each "vault-key-….age" holds a key that its password opens, and each other
 * file is named by its own name, encrypted with that key. So `age -d -i KEYFILE FILE` opens it without this program.
 */

const keyFile = /^vault-key-[\w-]+\.age$/;
const suffix = '.age';
/** In bytes: what S3 takes for a key. */
const longestKey = 1024;

/** What "age" writes before the content of a file with one key, in bytes, and how it is divided. */
const header = 184;
const chunk = { plain: 64 * 1024, seal: 16 };

export const isKeyFile = (name: string): boolean => keyFile.test(name);

export const keyFileName = (id: string): string => `vault-key-${id}${suffix}`;

/** The key under which a file lies; fails when its name is too long for one. */
export function keyOfFile(prefix: string, hiddenName: string): string {
  const key = `${prefix}${hiddenName}${suffix}`;
  if (Buffer.byteLength(key) > longestKey)
    throw new Error(
      'The file name is too long for this folder: encrypted names need more room. Shorten it first.',
    );
  return key;
}

/** What all encrypted names begin with. */
const hiddenStart = Buffer.from('age-encryption.org').toString('base64url');

/** The encrypted name of a file, or nothing for what is no file of a vault. */
export function hiddenNameOf(name: string): string | undefined {
  if (!name.endsWith(suffix) || isKeyFile(name)) return undefined;
  const hidden = name.slice(0, -suffix.length);
  return hidden.startsWith(hiddenStart) && /^[\w-]+$/.test(hidden) ? hidden : undefined;
}

/** How large a file is without its encryption, in bytes. */
export function plainSize(encrypted: number): number {
  const sealed = Math.max(0, encrypted - header);
  const chunks = Math.max(1, Math.ceil(sealed / (chunk.plain + chunk.seal)));
  return Math.max(0, sealed - chunks * chunk.seal);
}
