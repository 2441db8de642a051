/*
 * Serves file operations from local copies, and keeps those in step with S3 by asking the program
 * over a channel. Opening a file fetches it unless it is already here, writes go to the local copy
 * and raise its count of changes, and a flush uploads it. A copy is let go once nobody has it open
 * and all of it is saved. An upload is listed as unsent before it starts and taken off after it
 * succeeds, so a failure leaves it for another try. Paths are relative to the drive, with '' as
 * its root.
 */
import { copyFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { DriveErrorCode } from '../../packages/main/native-drive/engine/driveError.ts';
import type { DriveItem, ItemKind } from '../../packages/main/native-drive/items/item.ts';
import { isLocalOnlyName } from '../../packages/main/native-drive/items/names.ts';
import { type DriveChannel, RefusedError } from './driveChannel.ts';
import { type LocalFile, LocalFiles } from './localFiles.ts';
import type { RemoteTree } from './remoteTree.ts';
import { UnsentFiles } from './unsentFiles.ts';

export interface FileStatus {
  kind: ItemKind;
  size: number;
  mtime: Date;
}

/**
 * A count and not a flag, so that a write made during an upload still shows afterwards.
 */
const isChanged = ({ changes, savedChanges }: LocalFile) => changes !== savedChanges;
const missing = () => new RefusedError({ code: 'NOT_FOUND', message: 'There is no such file.' });
const refuse = (code: DriveErrorCode, message: string) => new RefusedError({ code, message });
/**
 * 'a/b.txt' lies in 'a', but for 'b.txt' dirname gives '.', which becomes the root ''.
 */
const folderOf = (path: string) => (dirname(path) === '.' ? '' : dirname(path));

/**
 * A drive as programs use a folder. Files come when they are opened, and each save goes to S3 before it has ended. What cannot go
 * there stays here, and is tried again.
 */
export class DriveFolder {
  readonly #channel: DriveChannel;
  readonly #tree: RemoteTree;
  readonly #local: LocalFiles;
  readonly #unsent: UnsentFiles;

  constructor(channel: DriveChannel, tree: RemoteTree, staging: string) {
    this.#channel = channel;
    this.#tree = tree;
    this.#local = new LocalFiles(staging);
    this.#unsent = new UnsentFiles(staging);
    // What an earlier run could not send is taken up again, with a change counted so that it is
    // seen as unsaved.
    for (const file of this.#unsent.list()) this.#local.keep(file.path, { ...file, changes: 1 });
  }

  /** Tries again what could not go to S3. */
  async sendUnsent(): Promise<void> {
    // One failure does not keep the others from being tried, and what failed stays on the list.
    for (const { path } of this.#unsent.list()) await this.#send(path).catch(() => {});
  }

  async status(path: string): Promise<FileStatus> {
    if (!path) return { kind: 'folder', size: 0, mtime: new Date() };
    const local = this.#local.get(path);
    // The local copy comes first, as it may hold writes that S3 does not have yet.
    if (local) return { kind: 'file', ...(await this.#local.sizeOf(local)) };
    const item = await this.#tree.find(path);
    if (!item) throw missing();
    return { kind: item.kind, size: item.size, mtime: new Date(item.modifiedAt ?? Date.now()) };
  }

  async list(path: string): Promise<string[]> {
    const id = await this.#tree.idOfFolder(path);
    if (!id) throw missing();
    // A file that is both in S3 and here is named once.
    return [...new Set([...(await this.#tree.list(id)).keys(), ...this.#local.namesIn(path)])];
  }

  async open(path: string, { isEmptied = false } = {}): Promise<number> {
    const local = this.#local.get(path) ?? (await this.#fetch(path, isEmptied));
    return await this.#local.open(local);
  }

  async create(path: string): Promise<number> {
    const staysHere = isLocalOnlyName(basename(path));
    // Starts with one change, so a new file that nobody writes to is still sent, as an empty one.
    return await this.#local.open(await this.#local.add(path, { changes: 1, staysHere }));
  }

  async read(fd: number, buffer: Buffer, position: number): Promise<number> {
    return (await this.#local.handleOf(fd).handle.read(buffer, 0, buffer.length, position)).bytesRead;
  }

  async write(fd: number, buffer: Buffer, position: number): Promise<number> {
    const { handle, local } = this.#local.handleOf(fd);
    // Counted before the write begins, so a save that runs meanwhile cannot take the file for
    // fully saved.
    local.changes++;
    return (await handle.write(buffer, 0, buffer.length, position)).bytesWritten;
  }

  async truncate(fd: number, size: number): Promise<void> {
    const { handle, local } = this.#local.handleOf(fd);
    local.changes++;
    await handle.truncate(size);
  }

  /** Fails when what was written cannot go to S3: the program that has saved it can tell its user. */
  async flush(path: string): Promise<void> {
    await this.#send(path);
  }

  async close(path: string, fd: number): Promise<void> {
    await this.#local.close(fd);
    const local = this.#local.get(path);
    // Unsaved changes keep the copy here for the next try, and a name that stays here has no other
    // copy.
    if (local && local.openCount === 0 && !isChanged(local) && !local.staysHere) await this.#local.drop(path);
  }

  async makeFolder(path: string): Promise<void> {
    const parentId = await this.#tree.idOfFolder(folderOf(path));
    const { item } = await this.#channel.ask<{ item: DriveItem }>('drive.create', {
      ...{ kind: 'folder', parentId, name: basename(path) },
    });
    await this.#tree.note(item);
  }

  async remove(path: string): Promise<void> {
    // A null baseEtag means that S3 has no version of the file, so there is nothing to delete
    // there. A file without a local copy gives undefined, which does not count as that.
    const isOnlyHere = this.#local.get(path)?.baseEtag === null;
    const item = isOnlyHere ? undefined : await this.#tree.find(path);
    if (!isOnlyHere && !item) throw missing();
    if (item) {
      // S3 goes first: when the deletion is refused, the local copy and its place on the unsent
      // list remain.
      await this.#channel.ask('drive.delete', { id: item.id, baseEtag: item.etag });
      await this.#tree.forget(item);
    }
    this.#unsent.remove(path);
    await this.#local.drop(path);
  }

  /** A file may take the place of another one: its content then goes there, as editors save. */
  async rename(from: string, to: string): Promise<void> {
    const item = await this.#tree.find(from);
    const replaced = await this.#tree.find(to);
    const isOnlyHere = this.#local.get(from)?.baseEtag === null;
    // A move in S3 suits folders, and files that are there already and go to a free name that may
    // be sent. The rest is copied: when an editor renames 'a.tmp' over 'report.txt', the content
    // becomes a new version of 'report.txt'.
    if (item?.kind === 'folder' || (item && !isOnlyHere && !replaced && !isLocalOnlyName(basename(to)))) {
      if (replaced) throw refuse('EXISTS', 'There is another folder.');
      await this.#send(from);
      await this.#move(item, from, to);
      return;
    }
    const source = this.#local.get(from) ?? (await this.#fetch(from, false));
    // Based on the version it replaces, so the upload counts as a change of that file. With null
    // it is a new one.
    const copy = await this.#local.add(to, { baseEtag: replaced?.etag ?? null, changes: 1 });
    copy.staysHere = isLocalOnlyName(basename(to));
    await copyFile(source.file, copy.file);
    await this.#send(to);
    // The source goes last, so a failed upload does not lose it.
    await this.remove(from);
  }

  async #move(item: DriveItem, from: string, to: string): Promise<void> {
    const parentId = await this.#tree.idOfFolder(folderOf(to));
    const order = { id: item.id, parentId, name: basename(to), baseEtag: item.etag };
    const moved = await this.#channel.ask<DriveItem>('drive.move', order);
    await this.#tree.forget(item);
    await this.#tree.note(moved);
    await this.#local.move(from, to);
  }

  /** Brings a file here, or an empty one where its content is not needed. */
  async #fetch(path: string, isEmptied: boolean): Promise<LocalFile> {
    const found = await this.#tree.find(path);
    if (found?.kind !== 'file') throw missing();
    // The old content is about to be thrown away, so it is not downloaded. The counted change
    // makes sure that the emptiness is saved even if nothing is written.
    if (isEmptied) return await this.#local.add(path, { baseEtag: found.etag, changes: 1 });
    const fetched = await this.#channel.ask<{ path: string; item: DriveItem }>('drive.fetch', {
      ...{ id: found.id, expectedEtag: found.etag },
    });
    await this.#tree.note(fetched.item);
    // Another open may have brought the file here during the fetch. That copy may have been
    // written to, so it is kept and the fetched one is given back.
    const already = this.#local.get(path);
    if (already) {
      await this.#channel.ask('drive.release', { path: fetched.path });
      return already;
    }
    return await this.#local.add(path, { baseEtag: fetched.item.etag, from: fetched.path });
  }

  /** Saves what was changed, one save of a file after the other. */
  async #send(path: string): Promise<void> {
    const local = this.#local.get(path);
    if (!local || local.staysHere) return;
    // Waits for the save before it, whether that failed or not. Two flushes in a row upload once,
    // as the second finds nothing changed when its turn comes.
    const turn = local.turn.catch(() => {}).then(() => this.#save(path, local));
    local.turn = turn;
    await turn;
  }

  async #save(path: string, local: LocalFile): Promise<void> {
    if (!isChanged(local)) return;
    // The count is taken before the upload. If it is 5 here and a write makes it 6 meanwhile,
    // savedChanges becomes 5, and the file still counts as changed and stays on the unsent list.
    const { file, baseEtag, changes } = local;
    this.#unsent.add({ path, file, baseEtag });
    const { item, conflictCopy } = await this.#upload(path, local);
    await this.#tree.note(item);
    if (conflictCopy) await this.#tree.note(conflictCopy);
    // The program that has the file open goes on with its own content.
    if (conflictCopy) local.savedAs = join(folderOf(path), conflictCopy.name);
    local.baseEtag = (conflictCopy ?? item).etag;
    local.savedChanges = changes;
    if (isChanged(local)) return;
    this.#unsent.remove(path);
    // Nobody will close a file that is not open, such as one sent again after a restart, so it is
    // dropped here.
    if (local.openCount === 0) await this.#local.drop(path);
  }

  async #upload(shownAs: string, { file, baseEtag, savedAs: path = shownAs }: LocalFile) {
    interface Saved {
      item: DriveItem;
      conflictCopy?: DriveItem;
    }
    const parentId = await this.#tree.idOfFolder(folderOf(path));
    const child = { kind: 'file', parentId, name: basename(path) };
    let found = await this.#tree.find(path);
    if (!found) {
      try {
        return await this.#channel.ask<Saved>('drive.create', { ...child, sourcePath: file });
      } catch (error) {
        // Somebody else has made one of that name: both are kept.
        if (!(error instanceof RefusedError && error.code === 'EXISTS')) throw error;
        found = await this.#channel.ask<DriveItem>('drive.child', child);
      }
    }
    // The base is the version the local content came from, not the one just found, so a change
    // made by somebody else in between can be noticed.
    return await this.#channel.ask<Saved>('drive.write', { id: found.id, sourcePath: file, baseEtag });
  }
}
