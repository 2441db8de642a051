import { join } from 'node:path';
import { vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import type { LocalAws } from '../../../../test/aws/index.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../createWorkbench.ts';
import { registerVectors } from './registerVectors.ts';

/** For tests: somebody who is signed in, and chooses `file` in every dialog. */
export function signInToVectors(aws: LocalAws, endpoint?: string) {
  const session = new TestSession(aws.credentials, endpoint);
  const folder = temporaryFolder();
  const file = join(folder, 'vectors.jsonl');
  const workbench = createWorkbench(storesIn(folder), () => 'work');
  registerVectors(
    session.registry,
    Object.assign(session, {
      workbench,
      dialogs: {
        showOpenDialog: async () => ({ canceled: false as const, paths: [file] }),
        showSaveDialog: async () => ({ canceled: false as const, path: file }),
      },
      getMainWindow: () => null,
    }),
  );
  return { api: clientOf(session.registry, vectorRequests), workbench, session, file, folder };
}
