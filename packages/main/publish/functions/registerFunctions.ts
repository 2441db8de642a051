/*
 * Connects the window's requests to the edge functions. Reading and testing answer directly,
 * whereas saving and publishing go through `recordedChange` with the user's confirmation. Both
 * kinds reach CloudFront through `ask`. The handlers share a set of tested versions: a passed test
 * adds to it, and publishing demands an entry. The set lives in memory, so after a restart a
 * version has to be tested again.
 */
import { edgeRequests } from '@corvane/bridge/publish/edge.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { recordedChange } from '../../workbench/index.ts';
import type { PublishServices } from '../publishServices.ts';
import {
  getFunction,
  listFunctions,
  publishFunction,
  testFunction,
  updateFunction,
} from './edgeFunctions.ts';

const {
  zavuEdgeGetFunction,
  zavuEdgeListFunctions,
  zavuEdgePublishFunction,
  zavuEdgeTestFunction,
  zavuEdgeUpdateFunction,
} = edgeRequests;

/** Lets the window change what runs at CloudFront's edge. Only what has passed a test goes live. */
export function registerFunctions(
  requests: RequestRegistry,
  { ask, workbench }: Pick<PublishServices, 'ask' | 'workbench'>,
): void {
  /** Each in the version that has passed. */
  const tested = new Set<string>();
  // A version is a name with an eTag, as in `["redirect","E1"]`. Since saving yields a new eTag,
  // edited code counts as untested without anything being taken out of the set.
  const versionOf = ({ name, eTag }: { name: string; eTag: string }) => JSON.stringify([name, eTag]);
  const answer = <Reply extends object>(work: Parameters<typeof ask<Reply>>[0]) =>
    answerCoded('CloudFront gave no reason.', () => ask(work));
  const topic = {
    zavuEdgeGetFunction,
    zavuEdgeListFunctions,
    zavuEdgePublishFunction,
    zavuEdgeTestFunction,
    zavuEdgeUpdateFunction,
  };
  const handlers = logged<typeof topic>({
    zavuEdgeListFunctions: () =>
      answer(async (cloudFront) => ({ functions: await listFunctions(cloudFront) })),
    zavuEdgeGetFunction: ({ name }) => answer((cloudFront) => getFunction(cloudFront, name)),
    zavuEdgeTestFunction: (wanted) =>
      answer(async (cloudFront) => {
        // Throws when the function fails, so the line that adds the version is reached only after
        // a pass.
        const outcome = await testFunction(cloudFront, wanted);
        tested.add(versionOf(wanted));
        return outcome;
      }),
    zavuEdgeUpdateFunction: (wanted) =>
      recordedChange(workbench, {
        operation: 'Save CloudFront function',
        resource: wanted.name,
        confirm: wanted.confirm,
        make: () => ask((cloudFront) => updateFunction(cloudFront, wanted)),
      }),
    zavuEdgePublishFunction: (wanted) =>
      recordedChange(workbench, {
        operation: 'Publish CloudFront function',
        resource: wanted.name,
        confirm: wanted.confirm,
        async make() {
          // Checks the very name and eTag that are then published. If somebody has changed the
          // function since its test, CloudFront no longer accepts that eTag.
          requireInput(
            tested.has(versionOf(wanted)),
            'Test this version first: visitors of all distributions that use it meet it at once.',
            'NotTested',
          );
          await ask((cloudFront) => publishFunction(cloudFront, wanted.name, wanted.eTag));
          return {};
        },
      }),
  });
  registerHandlers(requests, topic)(handlers);
}
