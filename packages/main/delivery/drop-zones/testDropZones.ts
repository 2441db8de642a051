/*
 * Gives tests the drop zone requests as the window would call them, with neither a window nor a
 * real dialog. The constructor registers the handlers in the session's registry and then builds
 * api on that same registry, while the stores live in a temporary folder that is deleted on
 * disposal.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import { dropZoneRequests } from '@corvane/bridge/delivery/dropZones.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { registerDropZones } from './registerDropZones.ts';

/** For tests: what the window has for drop zones, over a session. */
export class TestDropZones extends TestSession {
  readonly folder = mkdtempSync(join(tmpdir(), 'corvane-drop-zones-'));
  readonly api: Client<typeof dropZoneRequests>;
  /** What the user answers when asked where to save a page. */
  savePath: string | undefined;

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    // Reads savePath when asked, not at construction, so a test can set it later. Unset, it counts
    // as cancelled.
    const showSaveDialog = async () =>
      this.savePath ? { canceled: false as const, path: this.savePath } : { canceled: true as const };
    registerDropZones(this.registry, {
      ...this,
      shell: { ...storesIn(this.folder), dialogs: { showSaveDialog } },
      getMainWindow: () => null,
      longestWait: 1500,
    });
    this.api = clientOf(this.registry, dropZoneRequests);
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    // Without force this throws if the folder is gone, so dispose once.
    rmSync(this.folder, { recursive: true });
  }
}
