/*
 * Estimates the monthly and one-time costs of an index from a number of vectors and queries. The
 * vector field starts from the counted number and can be overtyped. Both inputs are joined into
 * one string that settles before it becomes part of the query key, so a request follows once
 * typing rests. Until new figures arrive, the previous ones stay on screen.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { keepPreviousData } from '@tanstack/react-query';
import { useState } from 'react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { formatUsdCeiling } from '../../../cost/index.ts';
import { useRestingKey } from '../../../hooks/useRestingKey.ts';
import { dataOf, useRead } from '../../../requests/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { NumberField } from '../../../ui/index.ts';
import { useIndexStats } from './useIndexes.ts';

/** What an index costs at most, with as many vectors and queries as the user names. */
export function VectorCosts({ index }: { index: IndexAddress }) {
  const stats = dataOf(useIndexStats(index));
  // Undefined means that the user has not touched the field, which is different from an empty
  // string, a field that was cleared.
  const [typedVectors, setVectors] = useState<string>();
  const [queries, setQueries] = useState('10000');
  // What the field shows: the typed text if there is any, even when cleared, or else the counted
  // number. It stays empty while the stats are loading or have no count.
  const vectors = typedVectors ?? (stats?.vectorCount === undefined ? '' : String(stats.vectorCount));
  // While a number is typed, nothing is asked for each digit.
  const wanted = useRestingKey(`${typedVectors ?? ''} ${queries}`);
  // The settled text is part of the key, so each pair of numbers has its own cached estimate.
  const reading = useRead({
    key: ['retrieval', 'vectorCost', index.region, index.bucketName, index.indexName, wanted],
    // Reads the numbers back from the settled text and not from the state, so the request matches
    // its key even if typing has gone on.
    request() {
      // Untouched fields give " 10000", which splits into an empty string and "10000", so the
      // vector count is sent as undefined. With 5000 typed it is "5000 10000", and both numbers
      // are sent. A cleared vector field asks the same as an untouched one.
      const [vectorCount, queriesPerMonth] = wanted.split(' ');
      return api.zavuVectorsEstimateCost({
        ...index,
        vectorCount: vectorCount ? Number(vectorCount) : undefined,
        queriesPerMonth: Number(queriesPerMonth),
      });
    },
    placeholderData: keepPreviousData,
  });
  return (
    <div className="grid gap-4">
      <div className="grid max-w-100 grid-cols-2 items-start gap-4">
        <NumberField label="Vectors" min={0} max={1e12} value={vectors} onChange={setVectors} />
        <NumberField label="Queries a month" min={0} max={1e12} value={queries} onChange={setQueries} />
      </div>
      {stats?.hasMoreVectors && typedVectors === undefined && (
        <p className="text-muted text-xs">
          It has more vectors than were counted. Enter how many there are about.
        </p>
      )}
      <SettingReading
        reading={reading}
        what="costs"
        permission="s3vectors:ListVectors"
        loadingText="Measuring the vectors"
      >
        {({ storagePerMonth, queriesPerMonth, writtenOnce, vectorCount, bytesPerVector }) => (
          <>
            <dl className="grid @2xl:grid-cols-3 gap-3">
              <Cost name="Storage a month" usd={storagePerMonth} />
              <Cost name="Queries a month" usd={queriesPerMonth} />
              <Cost name="Filling it once" usd={writtenOnce} />
            </dl>
            <p className="text-muted text-xs">
              For {formatCount(vectorCount)} vectors with {formatObjectSize(bytesPerVector)} each, with their
              metadata. A model that makes vectors of texts costs extra.
            </p>
          </>
        )}
      </SettingReading>
    </div>
  );
}

/**
 * One figure of the estimate. The label adds "at most" because the amounts are upper bounds.
 */
function Cost({ name, usd }: { name: string; usd: number }) {
  return (
    <div className="rounded-md border border-line px-4 py-3">
      <dt className="text-muted text-xs">{name}, at most</dt>
      <dd className="mt-0.5 select-text font-semibold text-base tabular-nums">{formatUsdCeiling(usd)}</dd>
    </div>
  );
}
