/*
 * Turns the evidence gathered in a ScanRun into findings, bucket by bucket, and then adds at most
 * one finding about invalidations for the whole account. It completes each bucket's input with
 * what was learned elsewhere, so it has to run after the account checks and the reading of
 * buckets.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { detectCloudFrontInvalidations } from '../detectors/cloudFrontInvalidations.ts';
import { detectBucketLeaks } from '../detectors/detectBucketLeaks.ts';
import { readInventoryEvidence } from '../evidence/readInventoryEvidence.ts';
import type { BucketWorkItem } from '../evidence/workItem.ts';
import { bucketsToRead, type ScanRun } from './scanRun.ts';

/** Makes findings of what is known, without a request. */
export async function analyze(run: ScanRun): Promise<MoneyLeakFinding[]> {
  const findings: MoneyLeakFinding[] = [];
  for (const item of bucketsToRead(run)) {
    const { name, input } = item;
    // Has to come before askLocalIndex, which hands these log sources on to the inventory reading.
    input.logSources = run.logSources.get(name) ?? [];
    if (input.exposure) input.exposure.cloudFrontOrigin = run.originBuckets.has(name);
    await askLocalIndex(run, item);
    findings.push(...detectBucketLeaks(input, run.options));
  }
  const invalidations = detectCloudFrontInvalidations(run.invalidations);
  return invalidations ? [...findings, invalidations] : findings;
}

/**
 * A failure here becomes a note at the bucket, so that detection goes on with the other evidence.
 */
async function askLocalIndex({ deps, options }: ScanRun, { name, input, status }: BucketWorkItem) {
  try {
    const index = deps.findLifecycleIndex(name);
    if (!index) return;
    input.inventory = await readInventoryEvidence(name, index, options, input.logSources);
    status.dataSources.push(`S3 Inventory local index (${input.inventory.asOf ?? 'latest run'})`);
  } catch (error) {
    status.notes.push(`Inventory index unavailable: ${messageOf(error)}`);
  }
}
