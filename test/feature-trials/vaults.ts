import { readFileSync, rmSync } from 'node:fs';
import type { OpenVault, VaultFile } from '@corvane/bridge/vault/requests.ts';
import { idOf } from '../sync-trials/contents.ts';
import { describe, folders, type Person } from './person.ts';
import { bucket } from './places.ts';

const password = 'correct horse battery';
const keyFile = /^here:(.*\/)vault-key-[\w-]+\.age$/;

/** Puts a file into a vault, or takes one out. All else that works in its folder takes its objects for ordinary files. */
export async function useVault(person: Person): Promise<string> {
  if (person.storage.name !== 'here') return '';
  // It stays open: a password is made to take long.
  person.vault ??= open(person);
  const vault = await person.vault;
  if (!vault.success) {
    person.vault = undefined;
    return `opens no vault: ${describe(vault)}`;
  }
  const isFull = vault.files.length > 0 && person.lots.isDrawn(0.4);
  return isFull ? await takeOut(person, vault, person.lots.pick(vault.files)) : await putIn(person, vault);
}

/** Opens the vault anew, if there was one, and takes out all that is still in it. */
export async function takeOutAll(person: Person): Promise<void> {
  const vault = person.vault && (await open(person));
  if (vault?.success) for (const file of vault.files) person.log(await takeOut(person, vault, file));
}

/** Opens the first vault, or makes one where there is none. */
async function open(person: Person) {
  const { api, ledger, lots } = person;
  const [found] = (await ledger.see()).flatMap(({ at }) => keyFile.exec(at)?.[1] ?? []);
  const place = { bucketName: bucket, prefix: found ?? lots.pick(folders), password };
  const reply = await (found ? api.zavuVaultOpen(place) : api.zavuVaultInitialize(place));
  if (reply.success && !found) await note(person, (at) => keyFile.exec(at)?.[1] === place.prefix);
  return reply;
}

async function putIn(person: Person, { vaultId, files }: OpenVault): Promise<string> {
  const { api } = person;
  const chosen = await api.zavuVaultChooseFile();
  if (!chosen.success) return `chooses nothing for the vault: ${describe(chosen)}`;
  const reply = await api.zavuVaultAddFile({ vaultId, fileId: chosen.fileId, runId: chosen.name });
  if (!reply.success) return `puts nothing into the vault: ${describe(reply)}`;
  const place = person.at(reply.file.key);
  files.push(reply.file);
  await note(person, (at) => at === place);
  return `puts ${chosen.name} into the vault at ${place}`;
}

async function takeOut({ api }: Person, { vaultId }: OpenVault, { key, name }: VaultFile): Promise<string> {
  const reply = await api.zavuVaultDownloadFile({ vaultId, key, runId: name });
  if (reply.success) {
    const id = idOf(readFileSync(reply.filePath));
    rmSync(reply.filePath);
    if (id !== name) throw new Error(`${id} has come out of the vault as ${name}`);
  }
  return `takes ${name} out of the vault: ${describe(reply)}`;
}

/** What the vault has written is needed as it is. */
async function note({ ledger }: Person, isMeant: (at: string) => boolean): Promise<void> {
  for (const { id, at } of await ledger.see()) if (isMeant(at)) ledger.add({ wrote: id, at });
}
