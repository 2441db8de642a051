/*
 * Lists the ingestions of a data source and, for a run with a problem, the reasons. Each row
 * starts from the job as listed and prefers its own reading once there is one, so a run can move
 * on while the list stands still. When such a run ends, the row invalidates the retrieval queries,
 * which refreshes what depends on it.
 */
import type { IngestionJob, SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { dataOf } from '../../../requests/index.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { Button, PageState } from '../../../ui/index.ts';
import { BedrockStatus } from './BedrockStatus.tsx';
import { isRunning, useIngestionJob, useIngestionJobs } from './useKnowledgeBases.ts';

/** How many more runs show at a time. */
const step = 50;

/** The runs that brought a knowledge base up to date with a source, the latest first. */
export function IngestionList({ source }: { source: SourceAddress }) {
  // With 120 runs, 50 show at first, then 100, then all 120, and the button goes because 150
  // exceeds the length.
  const [count, setCount] = useState(step);
  return (
    <SettingReading
      reading={useIngestionJobs(source)}
      what="ingestions"
      permission="bedrock:ListIngestionJobs"
      loadingText="Loading ingestions"
    >
      {(ingestionJobs) =>
        ingestionJobs.length === 0 ? (
          <PageState variant="empty" title="Nothing was ingested from this data source yet" />
        ) : (
          <>
            <ul aria-label="Ingestions" className="rounded-lg border border-line bg-surface">
              {ingestionJobs.slice(0, count).map((job, place) => (
                <Ingestion key={job.id} source={source} listed={job} isLatest={place === 0} />
              ))}
            </ul>
            {ingestionJobs.length > count && (
              <Button variant="outline" size="sm" className="w-fit" onClick={() => setCount(count + step)}>
                Show earlier ones
              </Button>
            )}
          </>
        )
      }
    </SettingReading>
  );
}

interface IngestionProps {
  source: SourceAddress;
  /** As the list has it, which is not read again while it runs. */
  listed: IngestionJob;
  /**
   * True for the first of the list, so it relies on the list being sorted with the latest first.
   */
  isLatest: boolean;
}

function Ingestion({ source, listed, isLatest }: IngestionProps) {
  // Undefined until the user presses the button; from then on the user's choice outweighs the
  // default.
  const [chosen, setIsOpen] = useState<boolean>();
  // Decided from `listed`, because `job` comes out of the very reading that this value controls.
  const isWanted = chosen ?? (isLatest && hasProblem(listed));
  const reading = useIngestionJob(source, listed, isWanted);
  const job = dataOf(reading)?.ingestionJob ?? listed;
  const hasFailed = hasProblem(job);
  // Nobody should have to look for why the last one has brought less than it was to.
  const isOpen = chosen ?? (isLatest && hasFailed);

  const queryClient = useQueryClient();
  // True only while the list still has the run as running and its own reading says otherwise. Once
  // the list is read again this turns false, so one end causes one refresh. A run that had already
  // ended when listed causes none.
  const hasEnded = isRunning(listed) && !isRunning(job);
  useEffect(() => {
    // The index has other vectors now.
    if (hasEnded) void queryClient.invalidateQueries({ queryKey: ['retrieval'] });
  }, [hasEnded, queryClient]);
  return (
    <li className="px-3 py-2 not-last:border-line not-last:border-b">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <div>{job.startedAt ? formatDateTime(job.startedAt) : job.id}</div>
          <div className="text-muted text-xs">{describeCounts(job)}</div>
        </div>
        {hasFailed && (
          <Button variant="ghost" size="sm" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
            Why?
          </Button>
        )}
        <BedrockStatus
          status={job.status}
          problem={job.status === 'COMPLETE' && hasFailed ? outcomeOf(job) : undefined}
        />
      </div>
      {isOpen && (
        <SettingReading
          reading={reading}
          what="reasons"
          permission="bedrock:GetIngestionJob"
          loadingText="Loading the reasons"
        >
          {({ failureReasons }) => (
            <ul className="wrap-anywhere select-text list-disc pt-2 pl-5 text-xs">
              {failureReasons.length > 0 ? (
                failureReasons.map((reason) => <li key={reason}>{reason}</li>)
              ) : (
                <li>
                  {job.scanned === 0 ? nothingRead : 'Bedrock gives no reason. The documents may tell more.'}
                </li>
              )}
            </ul>
          )}
        </SettingReading>
      )}
    </li>
  );
}

const nothingRead =
  'There was nothing to read. The folder may be empty or have another name, or the role may not see its files.';

/** Bedrock calls an ingestion complete also when it has read nothing, or has failed with some documents. */
function hasProblem(job: IngestionJob): boolean {
  // A run that has just begun may have scanned nothing yet, which would otherwise count as a
  // problem.
  if (isRunning(job)) return false;
  return job.status === 'FAILED' || job.failed > 0 || job.scanned === 0;
}

/**
 * For complete runs with a problem: 0 scanned gives "nothing read", while 12 scanned with 3 failed
 * gives "incomplete".
 */
const outcomeOf = ({ scanned }: IngestionJob) => (scanned === 0 ? 'nothing read' : 'incomplete');

/**
 * The scanned count is there even when zero; the others appear only above zero, as the empty array
 * vanishes in `flatMap`. So 12 scanned, 9 added and 3 failed gives "12 documents scanned · 9 added
 * · 3 failed".
 */
function describeCounts({ scanned, added, modified, deleted, failed }: IngestionJob): string {
  const changes = { added, modified, deleted, failed };
  return [
    `${formatCount(scanned)} documents scanned`,
    ...Object.entries(changes).flatMap(([what, count]) => (count > 0 ? `${formatCount(count)} ${what}` : [])),
  ].join(' · ');
}
