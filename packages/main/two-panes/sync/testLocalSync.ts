import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { SyncMode, SyncOutcome } from '@corvane/bridge/two-panes/localSync.ts';
import type { ShellWindow } from '@corvane/shell';
import { TestKeyring } from '../../testing/testStores.ts';
import { endThreads } from '../../testing/testThreads.ts';
import { testTransfers } from '../../testing/testTransfers.ts';
import { TransferJournal } from '../../transfers/index.ts';
import { TestComparisons } from '../testComparisons.ts';
import { registerLocalSync } from './registerLocalSync.ts';

/** For tests: a folder beside the bucket "photos", with real uploads and downloads between them. */
export class TestLocalSync extends TestComparisons {
  readonly journal = new TransferJournal(this.shell);

  constructor(...[keys, endpoint]: ConstructorParameters<typeof TestComparisons>) {
    super(keys, endpoint);
    const services = { ...this, getMainWindow: () => this.window as unknown as ShellWindow };
    const transfers = testTransfers(
      {
        ...services,
        transferJournal: this.journal,
        shell: { ...this.shell, secureStorage: new TestKeyring(), dialogs: {} as never },
        workbench: { getProfileName: () => null, profiles: {} as never },
      },
      keys,
    );
    registerLocalSync(this.registry, { ...services, transfers });
  }

  /** The files of the folder by their paths, with their content. */
  files(): Record<string, string> {
    const entries = readdirSync(this.folder, { recursive: true, withFileTypes: true });
    const paths = entries
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name));
    return Object.fromEntries(
      paths.map((path) => [path.slice(this.folder.length + 1), readFileSync(path, 'utf8')]),
    );
  }

  /** Compares both sides as they are now, and answers the id of the plans. */
  async review(source: 'folder' | 'bucket'): Promise<string> {
    const found = await this.api.tier4CompareLocalS3({
      localPath: this.folder,
      bucket: 'photos',
      localIsSource: source === 'folder',
    });
    if (!found.success) throw new Error(found.error);
    return found.planId;
  }

  execute(planId: string, mode: SyncMode = 'mirror') {
    return this.api.tier4ExecuteLocalS3Sync({ planId, mode, confirm: true });
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    void endThreads();
  }
}

/** The reply to a sync without failures, but for the numbers of what was copied and deleted. */
export const done = { success: true, skipped: 0, failed: 0, failures: [] };

/** Why each path has failed, and what else has become of the sync. */
export function readOutcome(reply: object) {
  const { failures = [], ...outcome } = reply as Partial<SyncOutcome>;
  return {
    ...outcome,
    failures: Object.fromEntries(failures.map(({ relativePath, error }) => [relativePath, error])),
  };
}
