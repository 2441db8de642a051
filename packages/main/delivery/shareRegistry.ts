import { randomUUID } from 'node:crypto';
import type { ShareRecord } from '@corvane/bridge/delivery/shares.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../disk/storeFile.ts';

const keptPerAccount = 500;
const longestLabel = 120;

interface NewShare extends Pick<ShareRecord, 'bucketName' | 'key' | 'accountIdentifier'> {
  expiresInSeconds: number;
  label?: unknown;
}

/** The record of a link that was just made, which may be kept where the link itself may not. */
export function buildShareRecord({
  bucketName,
  key,
  accountIdentifier,
  expiresInSeconds,
  label: given,
}: NewShare): ShareRecord {
  const now = Date.now();
  const label =
    typeof given === 'string' ? given.replace(/\s+/g, ' ').trim().slice(0, longestLabel) : undefined;
  return {
    id: randomUUID(),
    bucketName: bucketName.trim(),
    key,
    ...(label && { label }),
    createdAt: new Date(now).toISOString(),
    expiresAt: new Date(now + expiresInSeconds * 1000).toISOString(),
    accountIdentifier,
  };
}

/** Remembers which links were made: for each account the newest ones, and never the links themselves. */
export class ShareRegistry {
  readonly #file: StoreFile<{ shares: ShareRecord[] }>;

  constructor(shell: Pick<Shell, 'settings'>) {
    this.#file = new StoreFile(shell, 'share-registry', {});
  }

  add(record: ShareRecord): void {
    const { own, others } = this.#split([record.accountIdentifier]);
    this.#write([record, ...own].slice(0, keptPerAccount), others);
  }

  /**
   * An account's shares, the newest first; those of one bucket or object when given. Earlier versions have kept some
   * under a name that several accounts can have. They stay there for all of these, as nothing tells whose they are.
   */
  list(account: readonly string[], of: { bucketName?: unknown; key?: unknown } = {}): ShareRecord[] {
    return this.#split(account)
      .own.filter(({ bucketName }) => !of.bucketName || bucketName === String(of.bucketName).trim())
      .filter(({ key }) => !of.key || key === of.key)
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  }

  /** Whether there was such a record of this account. */
  forget(account: readonly string[], id: string): boolean {
    const { own, others } = this.#split(account);
    const left = own.filter((share) => share.id !== id);
    if (left.length === own.length) return false;
    this.#write(left, others);
    return true;
  }

  #split(account: readonly string[]): { own: ShareRecord[]; others: ShareRecord[] } {
    // What is damaged here is no loss: the links work without it.
    const shares = this.#file.replaceable.get('shares') ?? [];
    const isOwn = ({ accountIdentifier }: ShareRecord) => account.includes(accountIdentifier);
    return { own: shares.filter(isOwn), others: shares.filter((share) => !isOwn(share)) };
  }

  #write(own: ShareRecord[], others: ShareRecord[]): void {
    this.#file.store.set('shares', [...own, ...others]);
  }
}
