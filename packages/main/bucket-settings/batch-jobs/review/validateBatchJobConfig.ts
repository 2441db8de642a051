/*
 * Turns whatever was sent into either a complete batch job or a list of its faults. Every part
 * reports to one shared callback, which is also handed to the reviews of the manifest and the
 * operation, so the order of the faults is the order of these steps. Defaults are worked out on
 * the way and laid over the given fields only when no fault was found. Warnings come with both
 * outcomes and never hold a job back.
 */
import {
  type BatchJobConfig,
  CSV_MANIFEST_FORMAT,
  INVENTORY_MANIFEST_FORMAT,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { isFilled, isText } from '../../../requests/inputs.ts';
import { fieldsOf } from '../../../requests/isRecord.ts';
import { isArnOf } from './jobArns.ts';
import { reviewOperation } from './reviewOperation.ts';

/**
 * Only the branch where ok is true has a config, so callers must test ok before they can read it.
 */
export type BatchJobReview = { errors: string[]; warnings: string[] } & (
  | { ok: true; config: BatchJobConfig }
  | { ok: false }
);

/** The longest description, and the highest priority that there is. */
const most = { description: 256, priority: 2 ** 31 - 1 };

/** Finds everything that is wrong with a job, or answers it as it can be made. The window may have sent anything. */
export function validateBatchJobConfig(input: unknown): BatchJobReview {
  // The answer is built from a clone, so it shares no objects with the input.
  const given = fieldsOf(structuredClone(input));
  const errors: string[] = [];
  const check = (holds: boolean, fault: string) => {
    if (!holds) errors.push(fault);
  };

  // A text of blanks alone counts as no description. A value that is not text, such as 42, is kept
  // as it is, so that the check below refuses it.
  const description = isText(given.description) ? given.description.trim() || undefined : given.description;
  const isShort = isText(description) && description.length <= most.description;
  check(description === undefined || isShort, 'Description must be at most 256 characters');
  check(isArnOf('role', given.roleArn), 'A valid IAM Batch Operations role ARN is required');
  const manifest = reviewManifest(given.manifest, check);
  // Only a missing or null priority becomes 10, since 0 is a valid one. Text such as "5" is turned
  // into the number 5.
  const priority = Number(given.priority ?? 10);
  check(
    Number.isInteger(priority) && priority >= 0 && priority <= most.priority,
    'Priority must be a whole number from 0 to 2,147,483,647',
  );
  const operation = reviewOperation(fieldsOf(given.operation), check);
  // Only false itself switches the report off; where enabled is missing, a bucket is required.
  const report = fieldsOf(given.report);
  check(
    report.enabled === false || isArnOf('bucket', report.bucket),
    'Enabled completion reports require an S3 bucket ARN',
  );

  // Here too only false itself counts, so a missing or odd value leaves the confirmation on.
  const confirmationRequired = given.confirmationRequired !== false;
  const reviewed = { description, manifest, priority, operation, confirmationRequired, reviewed: true };
  const warnings = [
    ...(confirmationRequired ? [] : ['The job will start without a second confirmation in AWS.']),
    'S3 Batch Operations charges per job and per processed object; the manifest determines final scale.',
  ];
  // The reviewed fields come last and so win over the given ones. Fields that were not rebuilt,
  // such as the client's request token, go along as they were sent.
  return errors.length
    ? { ok: false, errors, warnings }
    : { ok: true, config: { ...given, ...reviewed } as unknown as BatchJobConfig, errors, warnings };
}

function reviewManifest(given: unknown, check: (holds: boolean, fault: string) => void) {
  const { spec, location } = fieldsOf(given);
  const { format, fields } = fieldsOf(spec);
  const { objectArn, eTag } = fieldsOf(location);
  const isInventory = format === INVENTORY_MANIFEST_FORMAT;
  check(isArnOf('object', objectArn), 'Manifest must be an S3 object ARN');
  check(isFilled(eTag), 'Manifest ETag is required to lock the exact object list');
  // The ARN may still be anything here, hence the conversion to text. An inventory without an ARN
  // gets this fault as well as the one about the ARN.
  check(
    !isInventory || String(objectArn).endsWith('manifest.json'),
    "S3 Inventory manifests must point to the report's manifest.json",
  );
  // An empty list of columns is treated like a missing one.
  const columns = Array.isArray(fields) && fields.length ? fields : ['Bucket', 'Key'];
  // Built anew, so other fields of the manifest fall away. Any format but that of an inventory
  // becomes CSV.
  return {
    spec: isInventory ? { format } : { format: CSV_MANIFEST_FORMAT, fields: columns },
    location: { objectArn, eTag },
  };
}
