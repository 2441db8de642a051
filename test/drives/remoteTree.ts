import type { DriveItem } from '../../packages/main/native-drive/items/item.ts';
import type { Changes } from '../../packages/main/native-drive/state/changeHistory.ts';
import { type DriveChannel, RefusedError } from './driveChannel.ts';

interface Listing {
  items: Map<string, DriveItem>;
}

/** The folders of the drive that were looked at. What others change in them, the program tells. */
export class RemoteTree {
  readonly #channel: DriveChannel;
  /** By the folders' ids. */
  readonly #listings = new Map<string, Promise<Listing>>();
  #anchor: string;
  /** Ends when the changes are known that were told of. */
  #catchingUp: Promise<void> = Promise.resolve();

  constructor(channel: DriveChannel, anchor: string) {
    this.#channel = channel;
    this.#anchor = anchor;
  }

  /** The items of a folder by their names. */
  async list(containerId: string): Promise<Map<string, DriveItem>> {
    await this.#catchingUp;
    const listing = this.#listings.get(containerId) ?? this.#read(containerId);
    this.#listings.set(containerId, listing);
    listing.catch(() => this.#listings.delete(containerId));
    return (await listing).items;
  }

  /** An item by its path, such as "docs/a.txt"; nothing when there is none. */
  async find(path: string): Promise<DriveItem | undefined> {
    let item: DriveItem | undefined;
    let containerId = 'root';
    for (const name of path.split('/')) {
      if (item && item.kind !== 'folder') return undefined;
      item = (await this.list(containerId)).get(name);
      if (!item) return undefined;
      containerId = item.id;
    }
    return item;
  }

  async idOfFolder(path: string): Promise<string | undefined> {
    return path ? (await this.find(path))?.id : 'root';
  }

  /** Asks for what has changed since the last time. */
  catchUp(): Promise<void> {
    this.#catchingUp = this.#catchingUp.then(() => this.#takeUp()).catch(() => {});
    return this.#catchingUp;
  }

  async note(item: DriveItem): Promise<void> {
    (await this.#listings.get(item.parentId))?.items.set(item.name, item);
  }

  async forget({ id, parentId, name }: Pick<DriveItem, 'id' | 'parentId' | 'name'>): Promise<void> {
    const listing = await this.#listings.get(parentId);
    if (listing?.items.get(name)?.id === id) listing.items.delete(name);
    for (const known of this.#listings.keys())
      if (id.endsWith('/') && known.startsWith(id)) this.#listings.delete(known);
  }

  async #read(containerId: string): Promise<Listing> {
    const items = new Map<string, DriveItem>();
    let cursor: string | undefined;
    do {
      const page: { items: DriveItem[]; cursor?: string } = await this.#channel.ask('drive.list', {
        containerId,
        cursor,
      });
      for (const item of page.items) items.set(item.name, item);
      cursor = page.cursor;
    } while (cursor);
    return { items };
  }

  async #takeUp(): Promise<void> {
    for (;;) {
      try {
        const found = await this.#channel.ask<Changes>('drive.changes', { anchor: this.#anchor });
        this.#anchor = found.anchor;
        for (const change of found.changes) {
          if (change.type === 'update') await this.note(change.item);
          else await this.#forgetId(change.id);
        }
        if (!found.more) return;
      } catch (error) {
        if (!(error instanceof RefusedError && error.code === 'ANCHOR_EXPIRED')) throw error;
        this.#listings.clear();
        ({ anchor: this.#anchor } = await this.#channel.ask<{ anchor: string }>('drive.anchor'));
        return;
      }
    }
  }

  async #forgetId(id: string): Promise<void> {
    for (const [parentId, listing] of this.#listings) {
      const { items } = await listing;
      const item = items.values().find((each) => each.id === id);
      if (item) await this.forget({ id, parentId, name: item.name });
    }
  }
}
