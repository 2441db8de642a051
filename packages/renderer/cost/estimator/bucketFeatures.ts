/*
 * Makes the cost lines for S3 features whose price hangs on later activity or on the objects
 * concerned. Most lines therefore explain what is charged and leave the amount out; the free
 * Storage Lens metrics are the one case with an amount, $0. Counts and classes from the usage only
 * fill in the texts.
 */
import { STORAGE_LENS_ADVANCED_USD_PER_MILLION } from '../priceList.ts';
import { type CostRules, usageDependent } from './estimate.ts';
import { finiteNonNegative } from './numbers.ts';

export const bucketFeatureCosts = {
  's3-restore': ({ usage }) => [
    usageDependent(
      'Archive retrieval and temporary copy',
      `${usage.retrievalTier || 'Selected'} retrieval from ${usage.storageClass || "the object's archive class"}; exact request, per-GB retrieval, and temporary storage rates require object class and restore duration.`,
    ),
  ],
  's3-select': () => [
    usageDependent(
      'S3 Select scan and return',
      'Final charge depends on compressed bytes scanned and bytes returned.',
    ),
  ],
  's3-batch-job': ({ usage }) => [
    usageDependent(
      'Batch job and object operations',
      `${objectsOf(usage)} object(s); includes job/object processing plus the selected S3 or Lambda operation.`,
    ),
  ],
  's3-inventory': () => [
    {
      label: 'Inventory reporting',
      cadence: 'monthly',
      explanation:
        'Recurring charge depends on objects listed, report frequency, format, and stored report size.',
    },
  ],
  's3-intelligent-tiering': ({ usage }) => [
    {
      label: 'Object monitoring and automation',
      cadence: 'monthly',
      explanation: `${objectsOf(usage)} matching object(s); objects below the service's minimum object-size threshold are not monitored but remain at their storage-tier rate.`,
    },
  ],
  's3-storage-lens': ({ usage }) => {
    // The monthly flag is what tells advanced metrics from free ones here. When it is absent or
    // false, the object count is not looked at.
    if (!usage.recurringMonthly)
      return [
        {
          label: 'Free metrics',
          amountUsd: 0,
          cadence: 'monthly',
          explanation:
            'Free Storage Lens metrics have no charge; no advanced metrics are enabled by this change.',
        },
      ];
    // Kept apart from the text, since a known count of 0 still reads "About 0 objects in scope"
    // while an unknown one gets a sentence of its own.
    const objects = finiteNonNegative(usage.objectCount);
    const scope =
      objects === undefined
        ? 'Object count is not known here.'
        : `About ${objects.toLocaleString()} objects in scope.`;
    // Carries no amount even when the count is known: 12 objects change only the last sentence,
    // and the rate is quoted for reference.
    return [
      {
        label: 'Advanced metrics and recommendations',
        cadence: 'monthly',
        explanation: `Billed per million objects monitored each month (US East (N. Virginia): $${STORAGE_LENS_ADVANCED_USD_PER_MILLION.toFixed(2)} per million for the first 25 billion objects; lower tiers above that). ${scope}`,
      },
    ];
  },
  's3-tables-maintenance': () => [
    usageDependent(
      'Table maintenance',
      'Recurring compaction/snapshot work is based on objects or bytes processed and table-update activity.',
    ),
  ],
} satisfies CostRules;

/**
 * Gives the count as text in the machine's number format. Only a missing or unusable count becomes
 * "Unknown"; 0 is told as 0.
 */
function objectsOf({ objectCount }: { objectCount?: number | undefined }): string {
  return finiteNonNegative(objectCount)?.toLocaleString() ?? 'Unknown';
}
