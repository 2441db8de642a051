/*
 * Shows one table's columns, format and folder, and offers to query or delete it. `TableDetails`
 * reads the definition from Glue and passes it to `Details`, which lists the ordinary columns
 * first and the partition keys after them. Querying only hands a finished statement to the parent.
 * Deleting runs in `DeleteTable`, which asks first, awaits the request and then tells the parent,
 * so that it can drop the selection.
 */
import type { CatalogColumn, CatalogTableDetails } from '@corvane/bridge/cost/glue.ts';
import { Play, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { SettingReading, useSettingChange } from '../../../bucket-settings/index.ts';
import { useChange, useRead } from '../../../requests/index.ts';
import {
  Button,
  ConfirmDialog,
  ExactName,
  IconButton,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../ui/index.ts';
import { quoteAthenaIdentifier } from '../quoteAthenaIdentifier.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';

interface Props {
  database: string;
  name: string;
  onQuery: (query: string) => void;
  /**
   * Disables the delete button alone; the query button stays usable.
   */
  isReadOnly: boolean;
  onDeleted: () => void;
}

/** What a table has, and where its objects lie. */
export function TableDetails(props: Props) {
  const { database, name } = props;
  const { region } = useAthenaConfig();
  // Starts with the key of the database's table list, so the key that a deletion touches is a
  // prefix of this one too.
  const reading = useRead({
    key: ['glueTables', region, database, name],
    request: () => api.glueGetTable({ region, database, name }),
  });
  return (
    <SettingReading
      reading={reading}
      what="table"
      permission="glue:GetTable"
      loadingText="Loading the table"
      className="flex min-h-0 min-w-0 flex-col gap-0"
    >
      {({ table }) => <Details table={table} {...props} />}
    </SettingReading>
  );
}

/**
 * Takes `table` and `onQuery` out of the props, so that the rest is just what `DeleteTable` needs.
 */
function Details({ table, onQuery, ...props }: Props & { table: CatalogTableDetails }) {
  const { database, name } = props;
  const { columns, partitionKeys, location, classification } = table;
  // Quoted in double quotes, as SELECT wants them, while statements that define tables take
  // backquotes. `lake` and `order items` become `"lake"."order items"`, so names with spaces or
  // capitals work as well.
  const address = [database, name].map(quoteAthenaIdentifier).join('.');
  return (
    <section aria-label={name} className="flex min-h-0 min-w-0 flex-1 flex-col">
      <header className="flex items-start gap-2 border-line border-b py-2 pr-2 pl-3">
        <div className="min-w-0 flex-1">
          <h4 className="font-medium">
            <ExactName name={name} />
          </h4>
          <p className="wrap-anywhere select-text text-muted text-xs">
            {classification?.toUpperCase()} {location && <ExactName name={location} />}
          </p>
        </div>
        <Button size="sm" variant="outline" onClick={() => onQuery(`SELECT *\nFROM ${address}\nLIMIT 100`)}>
          <Play aria-hidden />
          Query
        </Button>
        <DeleteTable {...props} />
      </header>
      <div className="min-h-0 flex-1 overflow-auto">
        <Table className="select-text [--spacing-row:var(--spacing-row-dense)]">
          <TableHeader>
            <TableRow>
              <TableHead>Column</TableHead>
              <TableHead>Type</TableHead>
              <TableHead>Comment</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            <Columns columns={columns} />
            <Columns columns={partitionKeys} note="Partition" />
          </TableBody>
        </Table>
      </div>
    </section>
  );
}

/**
 * Serves both kinds of columns. The note stands before the column's own comment, as in `Partition
 * · Year of sale`; when one of the two is missing, the separator goes with it.
 */
function Columns({ columns, note }: { columns: readonly CatalogColumn[]; note?: string }) {
  return columns.map(({ name = '', type, comment }) => (
    <TableRow key={name}>
      <TableCell>
        <ExactName name={name} />
      </TableCell>
      <TableCell className="wrap-anywhere font-mono text-code">{type}</TableCell>
      <TableCell className="text-muted">{[note, comment].filter(Boolean).join(' · ')}</TableCell>
    </TableRow>
  ));
}

/**
 * Holds the button together with its dialog. A click on the button only opens the dialog, and the
 * request starts from its confirmation.
 */
function DeleteTable({ database, name, isReadOnly, onDeleted }: Omit<Props, 'onQuery'>) {
  const { region } = useAthenaConfig();
  const [isAsked, setIsAsked] = useState(false);
  const remove = useChange({
    request: () => api.glueDeleteTable({ region, database, name }),
    // Names the whole database, not just this table, because the list has to lose the name as
    // well.
    touches: () => [['glueTables', region, database]],
  });
  const deletion = useSettingChange(
    async () => {
      // When this rejects, the lines below don't run: the dialog stays open and the parent keeps
      // its selection.
      await remove();
      setIsAsked(false);
      // The dialog is closed first, as the parent may now replace this component with the details
      // of another table.
      onDeleted();
      return { title: 'Table deleted', message: name };
    },
    { title: 'The table was not deleted', permission: 'glue:DeleteTable' },
  );
  return (
    <>
      <IconButton label="Delete table" compact disabled={isReadOnly} onClick={() => setIsAsked(true)}>
        <Trash2 aria-hidden />
      </IconButton>
      <ConfirmDialog
        open={isAsked}
        onOpenChange={setIsAsked}
        title="Delete this table?"
        description={
          <>
            Queries can no longer name <ExactName name={`${database}.${name}`} />. The objects in its folder
            stay as they are.
          </>
        }
        confirmLabel="Delete table"
        pendingLabel="Deleting…"
        isPending={deletion.isPending}
        onConfirm={deletion.run}
      />
    </>
  );
}
