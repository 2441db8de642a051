/*
 * Edits the options of the next scan and shows what the scan itself would cost. The parent owns
 * the options: each field hands back a whole new object, and the estimate is worked out again from
 * that on the next render.
 */
import {
  MAX_BUCKETS,
  MAX_REQUEST_BUDGET,
  MIN_REQUEST_BUDGET,
} from '@corvane/bridge/money-leaks/scanLimits.ts';
import { costScanEstimateText, estimateCostScan } from '../../cost/index.ts';
import { ChoiceField, NumberField } from '../../ui/index.ts';
import { limitsOf, type ScanOptions } from './scanOptions.ts';

interface Props {
  options: ScanOptions;
  /** The one that the user has come from. */
  bucket: string | undefined;
  /**
   * Receives all options, not just the changed one. The numbers are still text as typed.
   */
  onChange: (options: ScanOptions) => void;
}

/** What the next scan is to look at, and what it may cost. */
export function ScanOptionsForm({ options, bucket, onChange }: Props) {
  // One chosen bucket makes `maxBuckets` 1 for the estimate, whatever was typed. The typed number
  // stays in the options, so it is back when the user returns to all buckets.
  const { requestBudget, maxBuckets } = limitsOf(options);
  // The choice of a single bucket exists only if the user came from one; spreading an undefined
  // `bucket` adds nothing. Coming from `photos`, the choices are `All buckets` and `photos`.
  return (
    <section aria-label="Scan" className="grid gap-3">
      <div className="grid grid-cols-3 items-start gap-3">
        <ChoiceField<string>
          label="Look at"
          choices={{ account: 'All buckets', ...(bucket && { bucket }) }}
          value={options.bucket ? 'bucket' : 'account'}
          onChange={(scope) => onChange({ ...options, bucket: scope === 'bucket' ? bucket : undefined })}
        />
        <NumberField
          label="Most requests to AWS"
          min={MIN_REQUEST_BUDGET}
          max={MAX_REQUEST_BUDGET}
          value={options.requestBudget}
          onChange={(value) => onChange({ ...options, requestBudget: value })}
        />
        {!options.bucket && (
          <NumberField
            label="Most buckets"
            min={1}
            max={MAX_BUCKETS}
            value={options.maxBuckets}
            onChange={(value) => onChange({ ...options, maxBuckets: value })}
          />
        )}
      </div>
      <p className="text-muted">
        What the scan itself costs: {costScanEstimateText(estimateCostScan(requestBudget, maxBuckets))}.
      </p>
    </section>
  );
}
