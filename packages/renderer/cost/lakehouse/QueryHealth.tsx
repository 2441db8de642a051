/*
 * Ranks the recent queries of the current workgroup by the bytes they have scanned and gives each
 * to PartitionAdvice. QueryHealth reads the executions, SettingReading deals with loading and
 * refusal, and Queries gets the list only once it is there.
 */
import type { QueryExecution } from '@corvane/bridge/cost/athena.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { PartitionAdvice } from '../queries/PartitionAdvice.tsx';
import { onOneLine } from '../queries/RecentQueries.tsx';
import { useAthenaConfig } from '../queries/useAthenaConfig.ts';

/** How many queries are shown. */
const most = 10;

/** Which of the last queries have cost the most, and what would make them cheaper. */
export function QueryHealth() {
  const { region, workGroup } = useAthenaConfig();
  const reading = useRead({
    key: ['athenaQueries', workGroup],
    request: () => api.athenaListRecentQueries({ region, workGroup }),
  });
  return (
    <WorkbenchPanel
      panel="query-health"
      title="Query cost & partition health"
      description={`The last queries in the workgroup ${workGroup}, those that have read the most first.`}
    >
      <SettingReading
        reading={reading}
        what="recent queries"
        permission="athena:ListQueryExecutions"
        loadingText="Loading recent queries"
      >
        {({ executions }) => <Queries executions={executions} />}
      </SettingReading>
    </WorkbenchPanel>
  );
}

function Queries({ executions }: { executions: readonly QueryExecution[] }) {
  // Drops queries with no figure as well as those with 0 bytes. The sort below relies on this when
  // it asserts that dataScannedBytes is set.
  const read = executions.filter(({ dataScannedBytes }) => dataScannedBytes);
  if (read.length === 0) return <p className="text-muted">None of the last queries has read anything.</p>;
  // Sorting comes before cutting, so the ten shown are the largest of all that were read, not
  // merely the first ten. With 5 and 2e11 bytes, 2e11 minus 5 is positive and the second query
  // moves to the top. The query text is put on one line for the title, while the advice gets it
  // unaltered.
  return (
    <ul aria-label="Queries" className="grid gap-2">
      {read
        .toSorted((one, other) => other.dataScannedBytes! - one.dataScannedBytes!)
        .slice(0, most)
        .map(({ id, query = '', dataScannedBytes = 0 }) => (
          <li key={id}>
            <PartitionAdvice
              bytesScanned={dataScannedBytes}
              query={query}
              title={
                <span className="line-clamp-1 break-all font-mono font-normal text-code">
                  {visibleName(onOneLine(query))}
                </span>
              }
            />
          </li>
        ))}
    </ul>
  );
}
