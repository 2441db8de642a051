/*
 * Goes through the migrated settings one after another, so that one that fails does not hold up
 * the rest. Settings that were kept or are unknown to a server are gathered into one warning each
 * after the loop, while other failures are told at once and so come first.
 */
import { hasCode, isNotImplemented } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { runPatiently } from '../../objects/index.ts';
import type { TransferRun } from '../transferRun.ts';
import { migratedSettings } from './migratedSettings.ts';

/** Copies the chosen settings of the source bucket. What is not copied, the user is told; only a stop fails. */
export async function copySettings(run: TransferRun, isEmpty: boolean): Promise<void> {
  const kept: string[] = [];
  const unknown: string[] = [];
  for (const [option, label, copy] of migratedSettings) {
    if (!run.job.options.migrateConfiguration[option]) continue;
    try {
      // A falsy answer means that the destination's own, different setting was left in place.
      if (!(await runPatiently(() => copy(run, isEmpty)))) kept.push(label);
    } catch (error) {
      // Must come before the warnings, or a stop would be told as a failed setting and the loop
      // would go on.
      run.signal.throwIfAborted();
      // A server may also answer with something else.
      if (isNotImplemented(error) || hasCode(error, 'InvalidResponse')) unknown.push(label);
      else run.warn(`${label} was not migrated: ${messageOf(error) || 'unknown error'}`);
    }
  }
  if (kept.length)
    run.warn(
      `The destination bucket keeps these settings as it has them, although the source's are different: ${kept.join(', ')}.`,
    );
  if (unknown.length)
    run.warn(
      `These settings were not migrated, as one of the two servers does not know them: ${unknown.join(', ')}.`,
    );
  run.warn(
    'Bucket policy, ACLs, logging, notifications, replication, inventory, access points, and CloudFront integrations were intentionally not copied because their principals or external resources require review.',
  );
}
