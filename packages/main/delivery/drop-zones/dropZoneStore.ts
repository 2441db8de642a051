import type { DropZone } from '@corvane/bridge/delivery/dropZones.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';
import { codedError } from '../../errors/codedError.ts';

const mostPerAccount = 50;

/** Remembers the drop zones of each account, in the order in which they were made. */
export class DropZoneStore {
  readonly #file: StoreFile<{ zones: DropZone[] }>;

  constructor(shell: Pick<Shell, 'settings'>) {
    this.#file = new StoreFile(shell, 'drop-zones', {});
  }

  /** An account's zones. It may have several names, as earlier versions have called it otherwise. */
  list(account: readonly string[]): DropZone[] {
    return this.#all().filter(({ accountIdentifier }) => account.includes(accountIdentifier));
  }

  get(account: readonly string[], id: string): DropZone {
    const zone = this.list(account).find((each) => each.id === id);
    if (!zone) throw codedError('NotFound', 'Drop zone not found');
    return zone;
  }

  refuseMore(account: readonly string[]): void {
    if (this.list(account).length < mostPerAccount) return;
    throw codedError(
      'LimitExceeded',
      `Limit reached: ${mostPerAccount} drop zones per account. Delete an old one first.`,
    );
  }

  add(zone: DropZone): void {
    this.#write([...this.#all(), zone]);
  }

  /** Changes a zone as it is now, which may be gone. */
  change(id: string, change: (zone: DropZone) => DropZone): void {
    this.#write(this.#all().map((zone) => (zone.id === id ? change(zone) : zone)));
  }

  remove(ids: readonly string[]): void {
    this.#write(this.#all().filter(({ id }) => !ids.includes(id)));
  }

  #all(): DropZone[] {
    return this.#file.store.get('zones') ?? [];
  }

  #write(zones: DropZone[]): void {
    this.#file.store.set('zones', zones);
  }
}
