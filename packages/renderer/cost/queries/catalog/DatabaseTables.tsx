/*
 * Lists the tables of one database beside the details of the selected one. The parent owns the
 * selection: a click reports a name through `onShow`, and it comes back as `shown`. Once the list
 * is read, `TableList` settles which table that means and mounts `TableDetails` under the table's
 * name as key, so that state such as an open delete dialog doesn't carry over to another table.
 */
import { Table2 } from 'lucide-react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { useRead } from '../../../requests/index.ts';
import { ItemName, PageState } from '../../../ui/index.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';
import { TableDetails } from './TableDetails.tsx';

interface Props {
  database: string;
  /** The table whose columns show. */
  shown: string | undefined;
  /**
   * Called with `undefined` after a deletion, which lets the selection fall back to the first
   * table left.
   */
  onShow: (table: string | undefined) => void;
  onQuery: (query: string) => void;
  isReadOnly: boolean;
}

/** A database's tables, and the columns of one of them. */
export function DatabaseTables(props: Props) {
  const { database } = props;
  const { region } = useAthenaConfig();
  // `TableDetails` extends this key by the table's name, and a deletion there touches this one.
  const reading = useRead({
    key: ['glueTables', region, database],
    request: () => api.glueListTables({ region, database }),
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="tables"
      permission="glue:GetTables"
      loadingText="Loading tables"
      className="flex min-h-64 flex-1 flex-col gap-3"
    >
      {({ tables }) => <TableList names={tables.flatMap(({ name }) => name ?? [])} {...props} />}
    </SettingReading>
  );
}

function TableList({ names, database, shown, onShow, onQuery, isReadOnly }: Props & { names: string[] }) {
  if (names.length === 0)
    return (
      <PageState
        variant="empty"
        title="No tables yet"
        description="A table tells Athena what the objects of a folder hold. Create one to ask them in SQL."
        className="flex-1"
      />
    );
  // A name that is no longer listed selects nothing: with `orders` and `sales` left, a `shown` of
  // `old` gives `orders`. The assertion holds because an empty list has returned above.
  const table = names.find((name) => name === shown) ?? names[0]!;
  return (
    <div className="grid min-h-0 flex-1 grid-cols-[minmax(10rem,1fr)_minmax(0,2.5fr)] overflow-hidden rounded-lg border border-line bg-surface">
      <ul aria-label="Tables" className="min-h-0 overflow-y-auto border-line border-r p-1">
        {names.map((name) => (
          <li key={name}>
            <button
              type="button"
              aria-current={name === table || undefined}
              onClick={() => onShow(name)}
              className="flex h-compact w-full items-center gap-2 rounded-md px-2 text-left hover:bg-hover aria-[current]:bg-selected"
            >
              <Table2 aria-hidden className="size-4 shrink-0 text-muted" />
              <ItemName name={name} />
            </button>
          </li>
        ))}
      </ul>
      <TableDetails
        key={table}
        database={database}
        name={table}
        onQuery={onQuery}
        isReadOnly={isReadOnly}
        onDeleted={() => onShow(undefined)}
      />
    </div>
  );
}
