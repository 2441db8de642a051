/*
 * Registers one real handler, lets refuseUnbuilt fill in the rest, then asks each known channel
 * once and sorts the answers by outcome.
 */
import { allRequests } from '@corvane/bridge/api.ts';
import { appRequests } from '@corvane/bridge/app/requests.ts';
import type { RequestEvent } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { registerHandler } from '../requests/bridge.ts';
import { refuseUnbuilt } from './refuseUnbuilt.ts';

it('leaves no request without an answer, and those that have one as they are', async () => {
  const registry = new RequestRegistry();
  registerHandler(registry, appRequests.getAppVersion)(() => '1.0.0');
  refuseUnbuilt(registry);

  // Nearly all answers are rejections, which Promise.all would cut short at the first.
  const answers = await Promise.allSettled(
    allRequests.map(({ channel }) => registry.answer({ channel } as RequestEvent, undefined)),
  );
  const refused = answers.filter(({ status }) => status === 'rejected') as PromiseRejectedResult[];
  expect(answers.filter(({ status }) => status === 'fulfilled')).toEqual([
    { status: 'fulfilled', value: '1.0.0' },
  ]);
  expect(refused).toHaveLength(allRequests.length - 1);
  // The set folds equal messages into one, so a single entry proves that every refusal has this
  // text and none failed for another reason.
  expect(new Set(refused.map(({ reason }) => reason.message))).toEqual(
    new Set(['This is not available yet in this version of Corvane.']),
  );
});
