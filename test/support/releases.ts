import { generateKeyPairSync } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { type Publisher, packCopy } from '../../scripts/lib/release.ts';
import { startWebServer, type WebFile, type WebServer } from './webServer.ts';

/** A repository of releases on this machine, with the key of whoever publishes there. */
export interface Releases extends Publisher {
  web: WebServer;
  /** Packs a copy and publishes it as the latest release. What is answered can still be changed. */
  publish(copy: string, privateKey?: string): { archive: WebFile; record: WebFile };
}

/** Starts a repository that goes with the test, and has no release yet. */
export async function startReleases(): Promise<Releases> {
  const web = await startWebServer({ content: '' });
  web.always = { status: 404 };
  const privateKey = newPrivateKey();
  return {
    web,
    address: `${web.origin}/owner/corvane`,
    privateKey,
    publish(copy, signedWith = privateKey) {
      const folder = mkdtempSync(join(tmpdir(), 'corvane-release-'));
      const [archive, record] = packCopy(copy, folder, signedWith).map((path) => {
        const file: WebFile = { content: readFileSync(path) };
        web.files.set(`/owner/corvane/releases/latest/download/${basename(path)}`, file);
        return file;
      });
      rmSync(folder, { recursive: true });
      web.always = {};
      return { archive: archive!, record: record! };
    },
  };
}

/** A key that signs releases, as PEM. */
export function newPrivateKey(): string {
  return generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }) as string;
}
