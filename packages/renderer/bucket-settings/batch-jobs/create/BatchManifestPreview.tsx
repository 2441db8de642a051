/*
 * Sets the objects of a job beside its estimated cost, both taken from the preview without any
 * request. A CSV list gives a count, which may be an estimate, and its first keys. An S3 Inventory
 * report gives its data files instead, and then the amounts that depend on the count are put in
 * words.
 */
import type { BatchJobPreview } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { CircleCheck } from 'lucide-react';
import { formatUsd } from '../../../cost/index.ts';
import { formatCount, pluralizeCount } from '../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { ExactName } from '../../../ui/index.ts';

/** Which objects a job is for, as far as its manifest tells, and what it costs. */
export function BatchManifestPreview({ manifest, estimate }: Pick<BatchJobPreview, 'manifest' | 'estimate'>) {
  // The sample keys are object keys for a CSV list but data files for an inventory report, which
  // is why their heading changes.
  const { objects, objectsEstimated, sizeBytes, sampleKeys, inventoryFiles } = manifest;
  // Asks whether the number is there, not whether it is above zero, so a report with 0 data files
  // is still shown as a report.
  const isInventory = inventoryFiles !== undefined;
  return (
    <div data-testid="batch-manifest-preview" className="grid grid-cols-2 gap-x-6 gap-y-4">
      <div className="wrap-anywhere grid min-w-0 content-start gap-1">
        <p>
          {isInventory ? (
            `S3 Inventory report: ${pluralizeCount(inventoryFiles, 'data file')} (${formatObjectSize(manifest.inventoryFilesBytes ?? 0)} compressed). Object count isn’t listed in manifest.json.`
          ) : (
            <>
              {objectsEstimated && 'About '}
              <strong className="font-semibold">{formatCount(objects ?? 0)}</strong>
              {objects === 1 ? ' object' : ' objects'} in the manifest
              {objectsEstimated && ' (estimated from the first 1 MiB)'}
            </>
          )}
        </p>
        <p className="flex items-center gap-1 text-muted text-xs">
          <CircleCheck aria-hidden className="size-3.5 text-success" />
          ETag verified · manifest {formatObjectSize(sizeBytes)}
        </p>
        {sampleKeys.length > 0 && (
          <>
            <p className="mt-1 text-muted">{isInventory ? 'Data files:' : 'First keys:'}</p>
            <ul className="grid gap-0.5">
              {sampleKeys.map((key, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a preview never changes, and may name a key twice
                <li key={index}>
                  <ExactName name={key} />
                </li>
              ))}
            </ul>
          </>
        )}
      </div>
      <Estimate estimate={estimate} />
    </div>
  );
}

/**
 * A null amount means that the cost is not known, so words stand in its place; a cost of 0 is
 * still printed as an amount. Each amount is formatted by itself: a job at 0.25 and objects at
 * 1.234567 add up to 1.484567, shown as $1.48 beside $1.23 for the objects.
 */
function Estimate({ estimate }: Pick<BatchJobPreview, 'estimate'>) {
  // The total comes with the estimate and is not added up here, so it can be known while the cost
  // of the operation is still “not estimated”.
  const { jobUsd, objectsUsd, operationUsd, operationLabel, totalUsd, notes, pricesReviewedAt } = estimate;
  return (
    <section aria-label="Batch job cost estimate" className="grid min-w-0 content-start gap-1">
      <p>
        Estimated cost{' '}
        {totalUsd === null ? (
          '(depends on object count)'
        ) : (
          <strong className="font-semibold">{formatUsd(totalUsd)}</strong>
        )}
      </p>
      <ul className="grid gap-0.5 text-muted tabular-nums">
        <li>Job: {formatUsd(jobUsd)}</li>
        <li>
          Objects processed: {objectsUsd === null ? '$1.00 per million objects' : formatUsd(objectsUsd)}
        </li>
        <li>
          {operationLabel}: {operationUsd === null ? 'not estimated' : formatUsd(operationUsd)}
        </li>
      </ul>
      {notes.map((note) => (
        <p key={note} className="text-muted text-xs">
          {note}
        </p>
      ))}
      <p className="text-muted text-xs">Prices reviewed {pricesReviewedAt}.</p>
    </section>
  );
}
