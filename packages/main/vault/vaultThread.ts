import { createReadStream, createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { Decrypter, Encrypter, generateX25519Identity, identityToRecipient } from 'age-encryption';
import { answerQuestions } from '../threads/answerQuestions.ts';

interface FileJob {
  /** What opens the vault. */
  identity: string;
  from: string;
  /** A new file, which only the user may read. */
  to: string;
}

/** In bytes, between two words on how far a file is. */
const step = 4 * 1024 ** 2;

/** What takes long enough to hold up the window: it opens a vault and goes through its files. */
export const vaultAnswers = {
  /** A new key, and the file that holds it for whoever has the password. */
  async makeKey(password: string): Promise<{ identity: string; keyFile: Uint8Array }> {
    const identity = await generateX25519Identity();
    const encrypter = new Encrypter();
    encrypter.setPassphrase(password);
    return { identity, keyFile: await encrypter.encrypt(`${identity}\n`) };
  },

  /** The key in each of the files; nothing in those that another password opens. */
  async openKeys({ password, keyFiles }: { password: string; keyFiles: Uint8Array[] }) {
    const open = async (file: Uint8Array) => {
      const decrypter = new Decrypter();
      decrypter.addPassphrase(password);
      try {
        return (await decrypter.decrypt(file, 'text')).trim();
      } catch {
        return undefined;
      }
    };
    return await Promise.all(keyFiles.map(open));
  },

  /** A name as nobody can read it, in letters that any key may have. */
  async hideName({ identity, name }: { identity: string; name: string }): Promise<string> {
    const encrypter = await encrypterFor(identity);
    return Buffer.from(await encrypter.encrypt(name)).toString('base64url');
  },

  /** The true names, each with the key that opens it; nothing where none does. */
  async readNames({ identities, hidden }: { identities: string[]; hidden: string[] }) {
    const read = async (name: string) => {
      for (const identity of identities) {
        const decrypter = new Decrypter();
        decrypter.addIdentity(identity);
        try {
          return { identity, name: await decrypter.decrypt(Buffer.from(name, 'base64url'), 'text') };
        } catch {
          // Another key may open it.
        }
      }
      return undefined;
    };
    return await Promise.all(hidden.map(read));
  },

  async encryptFile(
    { identity, from, to }: FileJob,
    tell: (read: number) => void,
  ): Promise<{ size: number }> {
    const encrypter = await encrypterFor(identity);
    const before = await stat(from, { bigint: true });
    await convert(from, to, (stream) => encrypter.encrypt(stream), tell);
    const now = await stat(from, { bigint: true });
    // Half of one version and half of the next would be worth nothing, and users may delete the file then.
    if (now.size !== before.size || now.mtimeNs !== before.mtimeNs)
      throw new Error('The file was changed while it was being encrypted. Add it again.');
    return { size: (await stat(to)).size };
  },

  /** Fails when anything in the file was changed or is missing; what is at `to` is worth nothing then. */
  async decryptFile({ identity, from, to }: FileJob, tell: (read: number) => void): Promise<void> {
    const decrypter = new Decrypter();
    decrypter.addIdentity(identity);
    await convert(from, to, (stream) => decrypter.decrypt(stream), tell);
  },
};

async function encrypterFor(identity: string): Promise<Encrypter> {
  const encrypter = new Encrypter();
  encrypter.addRecipient(await identityToRecipient(identity));
  return encrypter;
}

type Bytes = globalThis.ReadableStream<Uint8Array>;

async function convert(
  from: string,
  to: string,
  change: (stream: Bytes) => Promise<Bytes>,
  tell: (read: number) => void,
): Promise<void> {
  let read = 0;
  let told = 0;
  const count = new Transform({
    transform(chunk: Buffer, _, done) {
      read += chunk.length;
      if (read - told >= step) {
        told = read;
        tell(read);
      }
      done(null, chunk);
    },
  });
  const source = createReadStream(from, { highWaterMark: 1024 ** 2 });
  source.on('error', (error) => count.destroy(error));
  source.pipe(count);
  const changed = await change(Readable.toWeb(count) as unknown as Bytes);
  const target = createWriteStream(to, { flags: 'wx', mode: 0o600, flush: true });
  await pipeline(Readable.fromWeb(changed as unknown as ReadableStream), target);
}

answerQuestions(vaultAnswers);
