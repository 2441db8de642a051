/*
 * Puts together the panels for table buckets, time travel, upkeep, folders and query cost, with
 * one query dialog for those that ask for a query. The chosen table comes from useTableChoice and
 * is handed down to the panels that work on it. Those panels never open the dialog themselves:
 * they call ask with a draft, which stores the query and opens the dialog.
 */
import { useState } from 'react';
import { useEffectiveRegion } from '../../connections/index.ts';
import type { BuildTabProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { AthenaWorkbenchDialog } from '../queries/AthenaWorkbenchDialog.tsx';
import type { AskedQuery } from '../queries/askedQuery.ts';
import { CatalogTab } from '../queries/catalog/CatalogTab.tsx';
import { CatalogHygiene } from './CatalogHygiene.tsx';
import { QueryHealth } from './QueryHealth.tsx';
import { TableBrowser } from './TableBrowser.tsx';
import { TableUpkeep } from './TableUpkeep.tsx';
import { TimeTravel } from './TimeTravel.tsx';
import { useTableChoice } from './useTableChoice.ts';

/** Tables: those of table buckets, and those over the files of a folder. */
export function LakehouseTab(props: BuildTabProps) {
  const region = useEffectiveRegion() || 'us-east-1';
  // The key remounts everything below when the Region changes, so no chosen table or asked query
  // of the old Region is carried over.
  return <Lakehouse key={region} region={region} {...props} />;
}

function Lakehouse({
  region,
  selectedBucket = '',
  currentPath,
  tableBucket,
}: BuildTabProps & { region: string }) {
  const choice = useTableChoice(region, tableBucket);
  const [query, setQuery] = useState<AskedQuery>();
  // Kept apart from the query, so closing the dialog leaves it mounted with its last query, and a
  // later ask replaces that.
  const [isOpen, setIsOpen] = useState(false);
  const ask = (asked: AskedQuery) => {
    setQuery(asked);
    setIsOpen(true);
  };
  // The keys made from choice.id give TimeTravel and TableUpkeep fresh state for another table; a
  // typed moment or listed snapshots would otherwise stay under the wrong table. The prefixes keep
  // the two sibling keys distinct.
  return (
    <>
      <TableBrowser region={region} choice={choice} onAsk={ask} />
      <TimeTravel key={`past ${choice.id}`} table={choice.table} onAsk={ask} />
      <TableUpkeep key={`upkeep ${choice.id}`} table={choice.table} onAsk={ask} />
      <WorkbenchPanel
        panel="make-queryable"
        title="Make a folder queryable"
        description="A table tells Athena how to read the files of a folder. The files stay as they are."
      >
        <h3 className="sr-only">Tables of the Glue catalog</h3>
        <CatalogTab
          bucketName={selectedBucket}
          currentPath={currentPath}
          onQuery={(draft) => ask({ draft })}
        />
      </WorkbenchPanel>
      <CatalogHygiene />
      <QueryHealth />
      {query && (
        <AthenaWorkbenchDialog
          isOpen={isOpen}
          onOpenChange={setIsOpen}
          bucketName={selectedBucket}
          currentPath={currentPath}
          {...query}
        />
      )}
    </>
  );
}
