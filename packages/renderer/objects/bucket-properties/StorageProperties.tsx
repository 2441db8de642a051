/*
 * Shows a bucket's size, its estimated monthly cost and a breakdown by storage type. The provider
 * is checked first, and just for AWS is the component mounted that asks for the cost. Size, cost
 * and breakdown all come from that one reading, so they appear and fail together.
 */
import type { CostLine } from '@corvane/bridge/cost/bucketCost.ts';
import { formatPropertiesBytes, ReadValue, Unknown, useBucketCost } from '../../bucket-settings/index.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { formatPropertiesUsd } from '../../cost/index.ts';
import { PropertyRow, Skeleton } from '../../ui/index.ts';

interface Props {
  bucketName: string;
}

/** How much a bucket holds, and what that costs. Other servers than those of AWS tell neither. */
export function StorageProperties({ bucketName }: Props) {
  // The cost hook cannot be called behind a condition, so it lives in MeasuredStorage. Returning
  // before that is mounted is what keeps the request from being sent to a compatible server.
  const { isCompatible } = useProviderCapabilities();
  if (isCompatible)
    return <p className="py-1.5 text-muted text-xs">Size and cost are known for buckets at AWS only.</p>;
  return <MeasuredStorage bucketName={bucketName} />;
}

/**
 * After a failure the size row gives the reason and the cost row says just "Unknown", so the same
 * message is not shown twice. The breakdown is cut to its first four entries in the order they
 * arrive.
 */
function MeasuredStorage({ bucketName }: Props) {
  const reading = useBucketCost(bucketName);
  return (
    <>
      <PropertyRow
        label="Size"
        value={
          <ReadValue what="the size" reading={reading}>
            {({ metricStatus, sizeBytes }) =>
              // A new bucket may be full already.
              metricStatus === 'missing' ? '—' : formatPropertiesBytes(sizeBytes)
            }
          </ReadValue>
        }
      />
      <PropertyRow
        label="Est. cost / mo"
        value={
          reading.isError ? (
            <Unknown />
          ) : (
            <ReadValue what="the cost" reading={reading}>
              {({ metricStatus, cost }) =>
                metricStatus === 'missing' ? '— (AWS metric unpublished)' : formatPropertiesUsd(cost)
              }
            </ReadValue>
          )
        }
      />
      {/* Most buckets have one storage type. */}
      {reading.isPending && <Skeleton className="mt-1 h-8 rounded-md" />}
      {reading.isSuccess && reading.data.breakdown.length > 0 && (
        <Breakdown lines={reading.data.breakdown.slice(0, 4)} />
      )}
    </>
  );
}

/**
 * The storage type is the key of an entry, so it must not occur twice in the list.
 */
function Breakdown({ lines }: { lines: readonly CostLine[] }) {
  return (
    <ul className="mt-1 rounded-md bg-canvas px-2.5 py-1.5 text-muted text-xs">
      {lines.map(({ storageType, sizeBytes, cost }) => (
        <li key={storageType} className="flex justify-between gap-3 py-0.5">
          <span className="wrap-anywhere">{storageType}</span>
          <span className="shrink-0 tabular-nums">
            {formatPropertiesBytes(sizeBytes)} · {formatPropertiesUsd(cost)}
          </span>
        </li>
      ))}
    </ul>
  );
}
