/*
 * Lets the user count the objects in a bucket that match a prefix and suffix, and then send them
 * to a function. The typed inputs become a scope, which is both the key of the count and the core
 * of what a run is asked for, so the run covers the same filters and limit that were counted.
 * Counting has to come first, because the button that starts a run is rendered only once there is
 * a count. While a run is going, the fields show its values and are disabled, and the stop control
 * takes the place of both buttons.
 */
import type { Backfill, BackfillPreview } from '@corvane/bridge/lambda/backfill.ts';
import { useId, useState } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { dataOf, useRead } from '../../requests/index.ts';
import { formatCount, inLargestUnit } from '../../text/formatNumbers.ts';
import { Button, InlineNotice, KeyName, NumberField, TextField } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { BackfillProgress } from './BackfillProgress.tsx';
import { isRunning, useBackfillRun } from './backfillRuns.ts';
import { StopBackfill } from './StopBackfill.tsx';
import { useBackfill } from './useBackfill.ts';

interface Props {
  /** With the alias or the version that the trigger calls. */
  functionArn: string;
  bucketName: string;
  /** The filters of its trigger. */
  defaultPrefix?: string | undefined;
  defaultSuffix?: string | undefined;
  /** In MB. */
  memorySize?: number | undefined;
  /**
   * Memory and timeout are not used for anything shown here; they are handed on with the count
   * when a run starts.
   */
  timeoutSeconds?: number | undefined;
}

/** Sends a function the objects that were in a bucket before its trigger. */
export function BackfillPanel({
  functionArn,
  bucketName,
  defaultPrefix,
  defaultSuffix,
  memorySize,
  timeoutSeconds,
}: Props) {
  const id = useId();
  const isReadOnly = useReadOnlyProfileGuard();
  // The trigger's filters only seed the fields on the first render. If the props change later,
  // what the user has typed stays.
  const [typed, setTyped] = useState(() => inputsOf({ prefix: defaultPrefix, suffix: defaultSuffix }));
  // This can also be a run that has ended. Its progress is still shown then, while running is
  // undefined and the form can be edited again.
  const run = useBackfillRun(functionArn, bucketName);
  const running = run && isRunning(run) ? run : undefined;
  // Whoever comes back to a run sees what it was asked for.
  const inputs = running ? inputsOf(running.asked) : typed;
  // An empty prefix or suffix becomes undefined, meaning no filter. Concurrency is left out
  // because it does not affect which objects match, so changing it keeps the count.
  const scope = {
    bucketName,
    region: functionPlaceOf(functionArn).region,
    prefix: inputs.prefix || undefined,
    suffix: inputs.suffix || undefined,
    maxObjects: Number(inputs.maxObjects),
  };
  // A count belongs to what it was asked for: one that comes later, or is older, is not shown for anything else.
  const counting = useRead({
    key: ['backfillCount', scope],
    // With enabled set to false, this runs only when the count button calls refetch, not on each
    // keystroke. As the scope is part of the key, editing a filter switches to another entry, and
    // gcTime 0 discards the old one as soon as nothing uses it.
    request: () => api.lambdaBuilderPreviewBackfill(scope),
    reason: 'Could not list objects',
    enabled: false,
    gcTime: 0,
  });
  // As long as this is undefined, neither the summary nor the Process button is rendered.
  const counted = dataOf(counting);
  const { start, stop, stopped, error } = useBackfill();
  // Edits go to typed, never to the values of a run. The fieldset is disabled during a run, so the
  // two do not mix, and the fields return to what was typed when it ends.
  const change = (changed: Partial<typeof typed>) => setTyped({ ...typed, ...changed });
  return (
    <section aria-labelledby={id} className="@container grid content-start gap-3">
      <header>
        <h3 id={id} className="font-medium">
          Process existing objects
        </h3>
        <p className="text-muted text-xs">
          Triggers only fire for new uploads. Backfill sends each matching object that's already in the bucket
          to the function as an ObjectCreated event.
        </p>
      </header>
      <fieldset disabled={running !== undefined} className="grid @md:grid-cols-2 @3xl:grid-cols-4 gap-3">
        <TextField label="Prefix" value={inputs.prefix} onChange={(prefix) => change({ prefix })} />
        <TextField label="Suffix" value={inputs.suffix} onChange={(suffix) => change({ suffix })} />
        <NumberField
          label="Max objects"
          min={1}
          max={100_000}
          value={inputs.maxObjects}
          onChange={(maxObjects) => change({ maxObjects })}
        />
        <NumberField
          label="Parallel requests"
          min={1}
          max={50}
          value={inputs.concurrency}
          onChange={(concurrency) => change({ concurrency })}
        />
      </fieldset>
      {isReadOnly && !running && <ReadOnlyReason what="sending objects to functions" />}
      {counting.error && !counting.isFetching && (
        <InlineNotice variant="danger" title="The objects were not counted">
          {explainFailure(counting.error, undefined, 's3:ListBucket')}
        </InlineNotice>
      )}
      {error !== undefined && (
        <InlineNotice variant="danger">
          {explainFailure(error, undefined, 'lambda:InvokeFunction')}
        </InlineNotice>
      )}
      {run && <BackfillProgress progress={run} count={counted?.count} />}
      {counted && !running && <Counted {...counted} limit={scope.maxObjects} />}
      <div className="flex flex-wrap gap-2">
        {running ? (
          <StopBackfill backfillId={running.backfillId} stop={stop} stopped={stopped} />
        ) : (
          <>
            <Button
              variant="outline"
              loading={counting.isFetching}
              loadingText="Counting…"
              onClick={() => counting.refetch()}
            >
              Count matching objects
            </Button>
            {counted && (
              <Button
                disabled={counted.count === 0 || isReadOnly || counting.isFetching}
                loading={start.isPending}
                onClick={() =>
                  start.run({
                    asked: { ...scope, functionName: functionArn, concurrency: Number(inputs.concurrency) },
                    count: counted.count,
                    memorySize,
                    timeoutSeconds,
                  })
                }
              >
                Process {formatCount(counted.count)} object(s)
              </Button>
            )}
          </>
        )}
      </div>
    </section>
  );
}

/**
 * Serves both the trigger's filters and what a run was asked for. Numbers become strings because
 * the fields hold text: { prefix: 'logs/' } gives 'logs/', '', '10000' and '10'. The defaults
 * stand in for undefined only, so a given empty string stays.
 */
function inputsOf({ prefix = '', suffix = '', maxObjects = 10_000, concurrency = 10 }: Partial<Backfill>) {
  return { prefix, suffix, maxObjects: String(maxObjects), concurrency: String(concurrency) };
}

/**
 * The sample may hold fewer keys than were counted: with a count of 250 and 10 keys, the list ends
 * in an ellipsis. When truncated is set, the count is what was found up to the limit, not the
 * total in the bucket.
 */
function Counted({ count, totalBytes, sample, truncated, limit }: BackfillPreview & { limit: number }) {
  return (
    <div role="status" className="grid gap-2">
      <p className="tabular-nums">
        {formatCount(count)} object(s), {formatByteSize(totalBytes)}
        {truncated && ` (stopped at the ${formatCount(limit)} limit)`}
      </p>
      {sample.length > 0 && (
        <ul className="max-h-40 select-text overflow-auto rounded-md border border-line bg-surface px-3 py-2 font-mono text-code">
          {sample.map((key) => (
            <li key={key} className="flex">
              <KeyName name={key} />
            </li>
          ))}
          {count > sample.length && <li>…</li>}
        </ul>
      )}
    </div>
  );
}

const units = ['B', 'KB', 'MB', 'GB', 'TB'];

function formatByteSize(bytes: number): string {
  // Bytes are printed as they are, since they have no fractions; larger units get one decimal, so
  // an amount of 2 in KB reads "2.0 KB".
  const { amount, unit } = inLargestUnit(bytes, units);
  return `${unit === 'B' ? amount : amount.toFixed(1)} ${unit}`;
}
