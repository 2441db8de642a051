/*
 * Stores the environments of all accounts in one settings file, and works out from the window's
 * input and a distribution's configuration what an environment consists of. Reads are narrowed to
 * the names of one account, and every change reads the whole list and writes it back. The two
 * functions below the class touch no stored state: one finds the bucket and prefix behind a
 * distribution, the other checks and tidies what was typed.
 */
import { randomUUID } from 'node:crypto';
import type { DistributionConfig } from '@aws-sdk/client-cloudfront';
import type { EnvironmentInput, PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import type { Shell } from '@corvane/shell';
import { bucketOrigin } from '../delivery/index.ts';
import { StoreFile } from '../disk/storeFile.ts';
import { codedError } from '../errors/codedError.ts';
import { requireInput, trimmed } from '../requests/inputs.ts';

interface Kept extends PublishEnvironment {
  /**
   * Kept for the file only: `list` takes it off again, so callers never see it.
   */
  account: string;
}

/** Remembers which folder goes to which site, for each account. */
export class Environments {
  readonly #file: StoreFile<{ environments: Kept[] }>;

  constructor(shell: Pick<Shell, 'settings'>) {
    this.#file = new StoreFile(shell, 'publish-environments', {});
  }

  /** An account's environments. It may have several names, as earlier versions have called it otherwise. */
  list(account: readonly string[]): PublishEnvironment[] {
    return this.#all()
      .filter((each) => account.includes(each.account))
      .map(({ account: _, ...environment }) => environment);
  }

  get(account: readonly string[], id: unknown): PublishEnvironment {
    // Searches the account's own list, so an id that belongs to another account is not found. An
    // id that is not text matches nothing and ends in the same error.
    const found = this.list(account).find((each) => each.id === id);
    if (!found) throw codedError('NotFound', 'There is no such environment in this account.');
    return found;
  }

  save(account: readonly string[], environment: PublishEnvironment): void {
    // Replaces by id, whichever account name the old entry had. The new one goes to the end under
    // the first name of `account`, which therefore must not be empty; an entry under an older name
    // moves to the first one this way.
    const others = this.#all().filter(({ id }) => id !== environment.id);
    this.#write([...others, { ...environment, account: account[0]! }]);
  }

  remove(id: string): void {
    this.#write(this.#all().filter((each) => each.id !== id));
  }

  #all(): Kept[] {
    return this.#file.store.get('environments') ?? [];
  }

  #write(environments: Kept[]): void {
    this.#file.store.set('environments', environments);
  }
}

/** Where a distribution gets what visitors ask for without a rule of its own. */
export function siteRootOf(config: DistributionConfig | undefined): { bucket: string; prefix: string } {
  const target = config?.DefaultCacheBehavior?.TargetOriginId;
  // The target may name an origin or a group of origins. For a group the first member counts: a
  // target `g` with the members `a` and `b` leads to `a`.
  const group = config?.OriginGroups?.Items?.find(({ Id }) => Id === target);
  const id = group?.Members?.Items?.[0]?.OriginId ?? target;
  const origin = config?.Origins?.Items?.find(({ Id }) => Id === id);
  const found = bucketOrigin(origin?.DomainName);
  requireInput(found, 'This distribution does not get its pages from a bucket. Choose another one.');
  // Slashes at both ends go, and one comes back at the end: `/site/v1` becomes the prefix
  // `site/v1/`. An empty path stays an empty prefix, not `/`, which would begin every key with a
  // slash.
  const folder = (origin?.OriginPath ?? '').replace(/^\/+|\/+$/g, '');
  return { bucket: found.bucketName, prefix: folder && `${folder}/` };
}

/** Takes an environment from the window, of which only what the user has typed counts. */
export function readEnvironment(input: EnvironmentInput): Omit<EnvironmentInput, 'id'> & { id: string } {
  const name = trimmed(input.name);
  const startPage = trimmed(input.startPage) || 'index.html';
  requireInput(name, 'Give the environment a name');
  requireInput(trimmed(input.folder), 'Choose the folder that your build makes');
  requireInput(trimmed(input.distributionId), 'Choose a distribution');
  // Turns down `/index.html`, `docs/` and `docs//index.html`, as `startPage` is later compared
  // with relative paths letter by letter.
  requireInput(
    !/^\/|\/$|\/\//.test(startPage),
    'The start page is a file below the folder, as in index.html',
  );
  // An id that came along is kept, so that saving replaces the entry; without one a new entry is
  // made.
  return {
    id: trimmed(input.id) || randomUUID(),
    name,
    folder: trimmed(input.folder),
    distributionId: trimmed(input.distributionId),
    startPage,
    followsSyncs: input.followsSyncs === true,
  };
}
