/*
 * Reads the delivery logs of a distribution once the user asks, and lists the requests beside the
 * reasons why the chosen one was not served from the cache. `CacheMisses` owns the asking and the
 * reading, while `Rows` owns the choice. `Rows` also reads the cache rules, because the reasons
 * depend on what the rule for the chosen path counts. Requests are listed even while those rules
 * are not there.
 */
import type { DeliveryLogRow } from '@corvane/bridge/publish/edge.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { Button, mergeClassNames, StatusPill } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { cacheRuleFor } from './cacheRules.ts';
import { explainCacheMiss } from './explainCacheMiss.ts';
import { useCacheRules } from './useCacheRules.ts';

/** Finds out from CloudFront's logs why visitors had to wait for the bucket. */
export function CacheMisses({ distributionId }: { distributionId: string | undefined }) {
  // The first press only enables the reading, which then starts by itself; later presses fetch
  // again. It never goes back to false, so another distribution needs a new mount to start
  // unasked.
  const [isAsked, setAsked] = useState(false);
  const reading = useRead({
    key: ['cloudFront', 'logs', distributionId],
    // The `!` holds because the button that enables this reading is drawn only with a
    // distribution.
    request: () => api.zavuDeliveryFetchLogs({ distributionId: distributionId! }),
    isGlobal: true,
    enabled: isAsked,
  });
  // Logging that is switched off and logs without rows get different texts, since an empty list
  // alone would not tell the user which of the two it is.
  return (
    <WorkbenchPanel
      panel="cache-miss"
      title="Cache misses"
      description="Reads the standard logs of the last 24 hours from their bucket, and says why a page did not come from the cache."
      actions={
        !!distributionId && (
          <Button
            variant="outline"
            size="sm"
            loading={reading.isFetching}
            onClick={() => (isAsked ? reading.refetch() : setAsked(true))}
          >
            {isAsked ? 'Read them again' : 'Read the logs'}
          </Button>
        )
      }
    >
      {!distributionId && <p className="text-muted">This needs an environment.</p>}
      {distributionId && isAsked ? (
        <SettingReading
          reading={reading}
          what="logs"
          permission="s3:GetObject"
          loadingText="Reading the logs"
        >
          {({ isLogged, rows }) =>
            !isLogged ? (
              <p className="text-muted">Standard logging is disabled for this distribution.</p>
            ) : rows.length ? (
              <Rows distributionId={distributionId} rows={rows} />
            ) : (
              <p className="text-muted">
                Nobody has visited the site in the last 24 hours, as far as CloudFront has written down.
              </p>
            )
          }
        </SettingReading>
      ) : (
        distributionId && <p className="text-muted">CloudFront writes them within an hour or so.</p>
      )}
    </WorkbenchPanel>
  );
}

/**
 * `||` and not `??`, so that an empty field falls through as well: a detailed type of '' with a
 * result type of 'Hit' gives 'Hit'.
 */
const resultOf = (row: DeliveryLogRow) =>
  row['x-edge-detailed-result-type'] || row['x-edge-result-type'] || 'Not recorded';

function Rows({ distributionId, rows }: { distributionId: string; rows: readonly DeliveryLogRow[] }) {
  // Without rules no rule is found, `counted` stays undefined, and `explainCacheMiss` then takes
  // query string and cookies as counting.
  const { rules = [] } = useCacheRules(distributionId);
  const [chosen, choose] = useState<DeliveryLogRow>();
  // '/' stands in for a row without a path. With no row chosen the rule does not matter, as the
  // explanation then only asks for a choice.
  const path = chosen?.['cs-uri-stem'] ?? '/';
  // Rows alike in all fields are drawn once: their JSON is the key of the Map and of the list
  // item, and React needs distinct keys. A result with 'Hit' anywhere in it gets the good tone, so
  // 'RefreshHit' does too.
  return (
    <div className="grid gap-4 @3xl:grid-cols-2">
      <ul aria-label="Requests" className="max-h-80 overflow-y-auto rounded-lg border border-line bg-surface">
        {[...new Map(rows.map((row) => [JSON.stringify(row), row]))].map(([id, row]) => (
          <li key={id} className="not-last:border-line not-last:border-b">
            <button
              type="button"
              aria-pressed={row === chosen}
              className={mergeClassNames(
                'flex w-full items-center gap-3 px-3 py-1.5 text-left hover:bg-hover',
                row === chosen && 'bg-selected/50',
              )}
              onClick={() => choose(row)}
            >
              <span className="w-28 shrink-0">
                <StatusPill tone={/Hit/.test(resultOf(row)) ? 'good' : 'warn'}>{resultOf(row)}</StatusPill>
              </span>
              <span className="min-w-0 flex-1 truncate font-mono text-xs">
                {visibleName(row['cs-uri-stem'] ?? 'unknown path')}
              </span>
              <span className="text-muted text-xs tabular-nums">{row.time}</span>
            </button>
          </li>
        ))}
      </ul>
      <ul aria-label="Reasons" className="list-disc space-y-1 pl-5">
        {explainCacheMiss(chosen, cacheRuleFor(rules, path)?.counted).map((reason) => (
          <li key={reason}>{reason}</li>
        ))}
      </ul>
    </div>
  );
}
