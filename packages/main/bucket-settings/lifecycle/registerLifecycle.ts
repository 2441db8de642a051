/*
 * Connects the window's lifecycle requests to the code that reads, prices, replaces and removes a
 * bucket's rules. Every handler answers through `answerCoded` with its own failure text. Reading
 * passes S3's rules through `toWindowRule`; both changes pass the window's rules through
 * `readRules` and end in `replaceRules`, which compares what the user has seen with what the
 * bucket holds before it writes.
 */
import { lifecycleRequests, MAX_LIFECYCLE_RULES } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { BucketSettingsServices } from '../services.ts';
import { simulateLifecycleCosts } from './cost-preview/simulateLifecycleCosts.ts';
import { type LifecycleBucket, readLifecycle } from './lifecycleConfiguration.ts';
import { replaceRules } from './replaceRules.ts';
import { readRules, toWindowRule } from './ruleForms.ts';

/** Answers the window's requests for what happens to a bucket's objects as they grow old. */
export function registerLifecycle(requests: RequestRegistry, services: BucketSettingsServices): void {
  const bucketOf = (bucketName: string): LifecycleBucket => {
    requireBucketName(bucketName);
    return { client: holdClient(services), bucketName };
  };

  const handlers = logged<typeof lifecycleRequests>({
    getBucketLifecycleConfiguration: ({ bucketName }) =>
      answerCoded('Failed to get lifecycle', async () => {
        // A bucket without a configuration reads as undefined, so the window gets an empty list
        // and no failure. `others` carries `smallestObjects` and `unknownPart` along.
        const { rules = [], ...others } = (await readLifecycle(bucketOf(bucketName))) ?? {};
        return { ...others, rules: rules.map(toWindowRule) };
      }),

    previewLifecycleCost: ({ bucketName, rules }) =>
      answerCoded('Failed to preview lifecycle cost', async () => {
        requireBucketName(bucketName);
        requireInput(Array.isArray(rules), 'rules must be an array');
        requireInput(
          rules.length <= MAX_LIFECYCLE_RULES,
          'AWS allows at most 1,000 lifecycle rules per bucket',
          'RuleLimitExceeded',
        );
        const index = services.findLifecycleIndex?.(bucketName);
        return { plan: await simulateLifecycleCosts({ bucket: bucketName, rules, index }) };
      }),

    putBucketLifecycleConfiguration: ({ bucketName, seen, rules }) =>
      answerCoded('Failed to set lifecycle', async () => {
        // Anything but a list counts as 0 and passes this limit; `readRules` then refuses it with
        // its own message.
        const count = Array.isArray(rules) ? rules.length : 0;
        requireInput(
          count <= MAX_LIFECYCLE_RULES,
          `Too many lifecycle rules (${count}). AWS allows a maximum of 1,000 rules per bucket.`,
          'RuleLimitExceeded',
        );
        // The arguments are worked out first, so a bad name or an unreadable rule in either list
        // ends the request before `replaceRules` starts.
        await replaceRules(bucketOf(bucketName), readRules(seen), readRules(rules));
        return {};
      }),

    deleteBucketLifecycle: ({ bucketName, seen }) =>
      answerCoded('Failed to delete lifecycle', async () => {
        // Without a third argument the whole configuration goes, and an unknown part in it does
        // not stop that.
        await replaceRules(bucketOf(bucketName), readRules(seen));
        return {};
      }),
  });
  registerHandlers(requests, lifecycleRequests)(handlers);
}
