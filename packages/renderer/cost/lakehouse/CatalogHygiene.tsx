/*
 * Lets the user pick a catalog database and checks its tables one after another against samples of
 * their files. The panel loads the database names, then Audit lists the tables, asks for
 * confirmation of the cost and calls checkTable for each. judge turns each answer into a verdict,
 * and the list grows as results arrive. A table that fails becomes a finding of its own and does
 * not stop the others.
 */
import type { AuditedTable } from '@corvane/bridge/cost/tables.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useEffect, useRef, useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { SettingReading } from '../../bucket-settings/index.ts';
import { explainFailure } from '../../failures/index.ts';
import { useRead, useSingleFlight } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, ChoiceField, ExactName, StatusPill } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import type { BillableOperationRequest } from '../estimator/estimate.ts';
import { useAthenaConfig } from '../queries/useAthenaConfig.ts';
import { useBillableOperation } from '../review/BillableOperationContext.ts';
import { compareSchemas } from './compareSchemas.ts';

/** Finds the tables of the catalog that no longer fit their files. */
export function CatalogHygiene() {
  const { region } = useAthenaConfig();
  // The Region is part of the key because the request depends on it.
  const reading = useRead({
    key: ['glueDatabases', region],
    request: () => api.glueListDatabases({ region }),
  });
  // A database without a name is dropped, since flatMap adds nothing for an empty array.
  return (
    <WorkbenchPanel
      panel="catalog-hygiene"
      title="Catalog hygiene"
      description="Compares what the catalog says of each table with the beginning of some of its files."
    >
      <SettingReading
        reading={reading}
        what="databases"
        permission="glue:GetDatabases"
        loadingText="Loading databases"
      >
        {({ databases }) => <Audit databases={databases.flatMap(({ name }) => name ?? [])} />}
      </SettingReading>
    </WorkbenchPanel>
  );
}

interface Finding {
  name: string;
  tone: 'good' | 'warn' | 'bad' | 'neutral';
  verdict: string;
  details: string;
}

function Audit({ databases }: { databases: readonly string[] }) {
  const { region, database: usual } = useAthenaConfig();
  const [chosen, choose] = useState(usual);
  // The configured database may not exist in this Region, so the first one listed takes its place.
  // With an empty list this is undefined, and the early return below then keeps the button from
  // being shown, which is what the assertions in the check rely on.
  const database = databases.includes(chosen) ? chosen : databases[0];
  // Undefined means that no check has been started, while an empty array means that one is running
  // or found no tables.
  const [findings, setFindings] = useState<readonly Finding[]>();
  // A ref and not state, because the running loop must see the current value after each await.
  const isGone = useRef(false);
  useEffect(() => {
    // Set again on each mount, as React's Strict Mode runs the cleanup once and then mounts the
    // effect again in development.
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  const confirm = useBillableOperation();
  const checking = useSingleFlight(async () => {
    const found: Finding[] = [];
    setFindings(found);
    try {
      const { tables } = await answerOf(api.glueListTables({ region, database: database! }));
      // Asked after listing, because the estimate needs the number of tables, and before any file
      // is read. An empty database needs no confirmation, and a refusal removes the findings
      // again.
      if (tables.length > 0 && !(await confirm(reviewOf(database!, tables.length)))) {
        setFindings(undefined);
        return;
      }
      for (const { name = '' } of tables) {
        // Stops further reads, which cost money, once the component is gone. A table already being
        // checked still finishes.
        if (isGone.current) return;
        found.push(await checkTable({ region, database: database!, table: name }));
        // React compares state by identity, so the array that is being filled must be copied for
        // the list to update.
        setFindings([...found]);
      }
    } catch (error) {
      // Failures of single tables do not get here, since checkTable catches them, so the
      // permission named is the one for listing.
      const details = explainFailure(error, undefined, 'glue:GetTables');
      setFindings([...found, { name: database!, tone: 'bad', verdict: 'Not listed', details }]);
    }
  });

  if (!database) return <p className="text-muted">The catalog has no databases yet.</p>;
  return (
    <>
      <div className="flex items-end gap-2">
        <div className="w-64">
          <ChoiceField
            label="Database"
            choices={Object.fromEntries(databases.map((name) => [name, visibleName(name)]))}
            value={database}
            disabled={checking.isPending}
            onChange={(name) => {
              choose(name);
              // The findings belong to the former database. The field is disabled during a check,
              // so a running loop cannot add its results under another name.
              setFindings(undefined);
            }}
          />
        </div>
        <Button variant="outline" loading={checking.isPending} onClick={checking.run}>
          Check its tables
        </Button>
      </div>
      {findings && (
        <p role="status" className="text-muted">
          {findings.length === 0 && !checking.isPending
            ? 'The database has no tables.'
            : `${pluralizeCount(findings.length, 'table')} checked`}
        </p>
      )}
      {findings && findings.length > 0 && (
        <ul aria-label="Findings" className="rounded-lg border border-line bg-surface">
          {findings.map(({ name, tone, verdict, details }) => (
            <li key={name} className="flex gap-3 px-3 py-2 not-last:border-line not-last:border-b">
              <div className="wrap-anywhere min-w-0 flex-1 select-text">
                <ExactName name={name} />
                {details && <p className="text-muted text-xs">{details}</p>}
              </div>
              <StatusPill tone={tone} className="h-fit">
                {verdict}
              </StatusPill>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * Assumes the most that is read: 3 files of 256 KiB for each table. Ten tables give 30 objects and
 * 7,864,320 bytes. The numbers must keep in step with the sentence in the details.
 */
const reviewOf = (database: string, tables: number): BillableOperationRequest => ({
  operation: 's3-security-scan',
  resource: database,
  permissions: ['glue:GetTable', 's3:ListBucket', 's3:GetObject'],
  usage: { objectCount: 3 * tables, bytes: 3 * tables * 256 * 1024 },
  details: [`Reads the beginning of up to 3 files for each of ${pluralizeCount(tables, 'table')}`],
});

/**
 * Does not reject when the request or its judging fails: the error becomes a finding with the
 * table's name.
 */
async function checkTable(address: { region: string; database: string; table: string }): Promise<Finding> {
  const { table: name } = address;
  try {
    return { name, ...judge(await answerOf(api.zavuLakehouseCatalogHygiene(address))) };
  } catch (error) {
    const details = explainFailure(error, undefined, 's3:GetObject');
    return { name, tone: 'bad', verdict: 'Not checked', details };
  }
}

/**
 * The two states without a comparison return first, so compareSchemas is reached only for the
 * rest.
 */
function judge({ state, columns, found }: AuditedTable): Omit<Finding, 'name'> {
  if (state === 'empty')
    return { tone: 'warn', verdict: 'No files', details: 'Its folder is empty, so queries find nothing.' };
  if (state === 'skipped')
    return {
      tone: 'neutral',
      verdict: 'Not checked',
      details: 'Only CSV, JSON and Parquet can be compared.',
    };
  const { added, missing, changed } = compareSchemas(columns, found);
  // Added and missing columns share one entry each, while a changed column gets its own. An empty
  // group yields false, which the filter removes, so no entries at all means that the schemas
  // agree.
  const details = [
    added.length > 0 && `Only in the files: ${added.join(', ')}`,
    missing.length > 0 && `Only in the catalog: ${missing.join(', ')}`,
    ...changed.map(
      (column) => `${column.name}: ${column.catalogType} in the catalog, ${column.sampledType} in the files`,
    ),
  ].filter((detail) => detail !== false);
  if (details.length === 0) return { tone: 'good', verdict: 'Fits its files', details: '' };
  // Column names come from the catalog and the files, so the joined text goes through visibleName
  // before display. An example is "Only in the files: city · id: int in the catalog, string in the
  // files".
  return { tone: 'warn', verdict: 'Differs', details: visibleName(details.join(' · ')) };
}
