import { join } from 'node:path';
import { vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import { NodeHttpHandler } from '@smithy/node-http-handler';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../createWorkbench.ts';
import { registerVectors } from './registerVectors.ts';

interface Options {
  credentials: ConstructorParameters<typeof TestSession>[0];
  /** For what the program keeps, and the file. */
  folder: string;
  endpoint?: string | undefined;
}

/** For tests: somebody who is signed in, and chooses `file` in every dialog. */
export function signInToVectors({ credentials, folder, endpoint }: Options) {
  const session = new TestSession(credentials, endpoint);
  // Without one, Bedrock's client speaks HTTP/2, which the local AWS does not.
  Object.assign(session.network, {
    awsClientNetworkConfig: () => ({ requestHandler: new NodeHttpHandler() }),
  });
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
  return { api: clientOf(session.registry, vectorRequests), workbench, file };
}
