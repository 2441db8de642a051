/*
 * Connects the window's requests about distributions, invalidations and origin access controls to
 * the functions that carry them out. A handler hands its work to `answer`, which passes it through
 * `ask` to get a CloudFront client and through `answerCoded` to form the reply. The handlers are
 * wrapped by `logged` and registered together at the end, except for one that joins them there
 * unwrapped.
 */
import { distributionRequests } from '@corvane/bridge/delivery/distributions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { AskCloudFront } from './askCloudFront.ts';
import {
  createDistribution,
  deleteDistribution,
  getDistribution,
  toListed,
  updateDistribution,
} from './distributions.ts';
import { createInvalidation, getInvalidation, listInvalidations } from './invalidations.ts';
import { listDistributions } from './listDistributions.ts';
import {
  createOriginAccessControl,
  deleteOriginAccessControl,
  listOriginAccessControls,
} from './originAccessControls.ts';

/** Lets the window see and change the account's distributions. */
export function registerDistributions(requests: RequestRegistry, ask: AskCloudFront): void {
  // `Reply` is inferred from what the work resolves to, and must be an object. That is why lists
  // are wrapped in a named field.
  const answer = <Reply extends object>(work: Parameters<typeof ask<Reply>>[0]) =>
    answerCoded('Unknown CloudFront error', () => ask(work));

  const list = () =>
    answer(async (cloudFront) => ({ distributions: (await listDistributions(cloudFront)).map(toListed) }));
  const read = (id: string) => answer((cloudFront) => getDistribution(cloudFront, id));

  // Two pairs of names lead to the same work: both list requests share `list`, and both requests
  // for one distribution end in `read`.
  const handlers = logged<Omit<typeof distributionRequests, 'getDistribution'>>({
    listDistributions: list,
    zavuDeliveryListDistributions: list,
    zavuDeliveryGetDistribution: ({ distributionId }) => read(distributionId),
    createDistribution: (config) => answer((cloudFront) => createDistribution(cloudFront, config)),
    updateDistribution: (change) => answer((cloudFront) => updateDistribution(cloudFront, change)),
    deleteDistribution: (which) =>
      answer(async (cloudFront) => {
        // Awaited before the empty reply, so that a failed deletion rejects instead of being
        // answered as done.
        await deleteDistribution(cloudFront, which);
        return {};
      }),
    listInvalidations: ({ distributionId }) =>
      answer(async (cloudFront) => ({ invalidations: await listInvalidations(cloudFront, distributionId) })),
    getInvalidation: (which) =>
      answer(async (cloudFront) => ({ invalidation: await getInvalidation(cloudFront, which) })),
    createInvalidation: (wanted) =>
      answer(async (cloudFront) => ({ invalidation: await createInvalidation(cloudFront, wanted) })),
    listOriginAccessControls: () =>
      answer(async (cloudFront) => ({ originAccessControls: await listOriginAccessControls(cloudFront) })),
    createOriginAccessControl: (wanted) =>
      answer((cloudFront) => createOriginAccessControl(cloudFront, wanted)),
    deleteOriginAccessControl: ({ id }) =>
      answer(async (cloudFront) => {
        await deleteOriginAccessControl(cloudFront, id);
        return {};
      }),
  });
  // `getDistribution` takes the bare id, not a record with `distributionId`, and stays outside
  // `logged`.
  registerHandlers(requests, distributionRequests)({ ...handlers, getDistribution: read });
}
