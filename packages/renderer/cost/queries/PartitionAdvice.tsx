/*
 * Turns the bytes that a run has scanned and its SQL into a collapsible note on price and
 * partitions. The judgement comes whole from `assessPartitionHealth`; the component picks a colour
 * for it and lays it out.
 */
import type { ReactNode } from 'react';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { CollapsibleSection, CopyButton, StatusPill } from '../../ui/index.ts';
import { assessPartitionHealth } from './assessPartitionHealth.ts';

/**
 * Needs an entry for each severity that the assessment can return, as the pill's tone is looked up
 * here.
 */
const tones = { high: 'bad', consider: 'warn', healthy: 'good' } as const;

interface Props {
  bytesScanned: number;
  query: string;
  title?: ReactNode;
}

/** What a run has cost, and whether partitions would make the next one cheaper. */
export function PartitionAdvice({ bytesScanned, query, title = 'Query cost & partition health' }: Props) {
  // The text below shows the billed bytes of this result and not `bytesScanned`, so that size and
  // price rest on the same assessment.
  const health = assessPartitionHealth(bytesScanned, query);
  const { severity, suggestedColumns, projectionProperties } = health;
  // One string serves both the preview and the copy button, so what is copied is what is seen, one
  // property a line.
  const properties = projectionProperties.join('\n');
  return (
    <CollapsibleSection
      className="shrink-0 text-sm"
      title={title}
      badge={<StatusPill tone={tones[severity]}>{severity}</StatusPill>}
    >
      <div className="grid gap-1.5 pl-5.5">
        <p>
          Billed scan {formatObjectSize(health.billedBytes)} · estimated ${health.estimatedUsd.toFixed(6)}
        </p>
        <p className="text-muted">{health.message}</p>
        {suggestedColumns.length > 0 && (
          <>
            <p>Suggested partitions: {suggestedColumns.join(', ')}</p>
            <div className="flex items-start gap-1 rounded-md border border-line bg-canvas py-1 pr-1 pl-3">
              <pre className="min-w-0 flex-1 select-text overflow-x-auto py-1 font-mono text-code">
                {properties}
              </pre>
              <CopyButton label="Copy the table properties" text={properties} />
            </div>
          </>
        )}
      </div>
    </CollapsibleSection>
  );
}
