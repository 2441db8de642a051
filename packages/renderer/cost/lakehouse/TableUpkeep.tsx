/*
 * Shows the upkeep of the chosen table, or a hint while none is chosen. Health reads the state
 * once and shares it between the line of facts and one UpkeepSettings per kind. A saved change
 * comes back through this same reading, whose key UpkeepSettings refers to.
 */
import type { TableHealth } from '@corvane/bridge/cost/tables.ts';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard, WorkbenchPanel } from '../../workbench/index.ts';
import type { AskedQuery } from '../queries/askedQuery.ts';
import { TableProperties } from './TableProperties.tsx';
import { UpkeepSettings } from './UpkeepSettings.tsx';
import { type UpkeepKind, upkeepKinds } from './upkeepKinds.ts';
import type { ChosenTable } from './useTableChoice.ts';

interface Props {
  table: ChosenTable | undefined;
  onAsk: (query: AskedQuery) => void;
}

/** What S3 does by itself to keep the chosen table small and fast. */
export function TableUpkeep({ table, onAsk }: Props) {
  return (
    <WorkbenchPanel
      panel="iceberg-maintenance"
      title="Upkeep"
      description="What S3 does by itself to keep the table small and fast. It bills the work."
    >
      {table ? (
        <Health table={table} onAsk={onAsk} />
      ) : (
        <p className="text-muted">Choose a table above to see its upkeep.</p>
      )}
    </WorkbenchPanel>
  );
}

function Health({ table, onAsk }: { table: ChosenTable; onAsk: Props['onAsk'] }) {
  // Takes bucketName out, so the request carries only the remaining fields that address the table.
  const { bucketName, ...address } = table;
  const isReadOnly = useReadOnlyProfileGuard();
  const reading = useRead({
    key: ['tableHealth', table.region, table.tableBucketArn, table.namespace, table.name],
    request: () => api.zavuTablesGetHealth(address),
  });
  // The fieldset disables all upkeep forms at once for a read-only profile. TableProperties stands
  // outside it, as it only drafts a statement.
  return (
    <SettingReading
      reading={reading}
      what="upkeep of this table"
      permission="s3tables:GetTableMaintenanceConfiguration"
      loadingText="Loading the upkeep"
    >
      {(health) => (
        <>
          <TableFacts {...health} />
          {isReadOnly && <ReadOnlyReason what="changing the upkeep" />}
          <fieldset disabled={isReadOnly} className="grid @3xl:grid-cols-3 gap-4">
            {(Object.keys(upkeepKinds) as UpkeepKind[]).map((kind) => (
              <UpkeepSettings key={kind} kind={kind} table={table} health={health} />
            ))}
          </fieldset>
          <TableProperties table={table} onAsk={onAsk} />
        </>
      )}
    </SettingReading>
  );
}

function TableFacts({ format, createdAt, modifiedAt }: TableHealth) {
  // Facts that are absent drop out before joining, so no stray separator is left. A format of
  // ICEBERG reads "Iceberg table".
  const facts = [
    format && `${format[0]}${format.slice(1).toLowerCase()} table`,
    createdAt && `created ${formatDateTime(createdAt)}`,
    modifiedAt && `changed ${formatDateTime(modifiedAt)}`,
  ];
  return <p className="text-muted">{facts.filter(Boolean).join(' · ')}</p>;
}
