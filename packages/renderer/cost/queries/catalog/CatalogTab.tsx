/*
 * Lets the user pick a database, look through its tables and make new databases or tables.
 * CatalogTab reads the list of databases and passes it to Databases, which keeps three choices:
 * the database, the table and the open form, if there is one. A form takes the place of the whole
 * view, and when it has created something, its name becomes the choice and the form closes. Text
 * for a query goes up through onQuery.
 */
import type { CatalogDatabase } from '@corvane/bridge/cost/glue.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { useRead } from '../../../requests/index.ts';
import { Button, ChoiceField, PageState } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../../workbench/index.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';
import { CreateDatabaseForm } from './CreateDatabaseForm.tsx';
import { CreateTableForm } from './CreateTableForm.tsx';
import { DatabaseTables } from './DatabaseTables.tsx';

interface Props {
  bucketName: string;
  /** A new table is made over this folder unless the user names another one. */
  currentPath: string;
  onQuery: (query: string) => void;
}

/** The tables that queries can name, and the way to a new one. */
export function CatalogTab(props: Props) {
  const { region } = useAthenaConfig();
  const reading = useRead({
    key: ['glueDatabases', region],
    request: () => api.glueListDatabases({ region }),
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="databases"
      permission="glue:GetDatabases"
      loadingText="Loading databases"
      className="flex min-h-0 flex-1 flex-col gap-3"
    >
      {({ databases }) => <Databases databases={databases} {...props} />}
    </SettingReading>
  );
}

function Databases({
  databases,
  bucketName,
  currentPath,
  onQuery,
}: Props & { databases: CatalogDatabase[] }) {
  const config = useAthenaConfig();
  const isReadOnly = useReadOnlyProfileGuard();
  // A database without a name is dropped, as the empty array that stands for it vanishes in
  // flatMap.
  const names = databases.flatMap(({ name }) => name ?? []);
  // The configured database is only where the choice starts. Choosing another one here does not
  // change the configuration.
  const [chosen, setChosen] = useState(config.database);
  const [form, setForm] = useState<'database' | 'table'>();
  const [table, setTable] = useState<string>();
  // Worked out at each render, since the chosen name may not be in the list. With "default" chosen
  // and only "sales" there, "sales" is shown. A database just created is shown as soon as the list
  // holds it. With an empty list this is undefined.
  const database = names.includes(chosen) ? chosen : names[0];
  const close = () => setForm(undefined);

  // Where there is no database at all, this form is shown without being asked for, and cancelling
  // leads back to it. A read-only profile goes on to the empty state below instead.
  if (form === 'database' || (!database && !isReadOnly))
    return (
      <CreateDatabaseForm
        isFirst={!database}
        onCancel={close}
        onCreated={(name) => {
          setChosen(name);
          close();
        }}
      />
    );
  if (!database) return <PageState variant="empty" title="The catalog has no databases" className="flex-1" />;
  if (form === 'table')
    return (
      <CreateTableForm
        database={database}
        location={bucketName && `s3://${bucketName}/${currentPath}`}
        onQuery={onQuery}
        onCancel={close}
        onCreated={(name) => {
          setTable(name);
          close();
        }}
      />
    );
  // The key on DatabaseTables makes React build it anew for another database, so none of its inner
  // state is carried over.
  return (
    <>
      <div className="flex shrink-0 flex-wrap items-end gap-2">
        <div className="mr-auto w-64">
          <ChoiceField
            label="Database"
            choices={Object.fromEntries(names.map((name) => [name, visibleName(name)]))}
            value={database}
            onChange={(name) => {
              setChosen(name);
              // The table belonged to the former database, so the choice is dropped along with it.
              setTable(undefined);
            }}
          />
        </div>
        <Button variant="outline" disabled={isReadOnly} onClick={() => setForm('database')}>
          <Plus aria-hidden />
          New database
        </Button>
        <Button disabled={isReadOnly} onClick={() => setForm('table')}>
          <Plus aria-hidden />
          Create table
        </Button>
      </div>
      <DatabaseTables
        key={database}
        database={database}
        shown={table}
        onShow={setTable}
        onQuery={onQuery}
        isReadOnly={isReadOnly}
      />
    </>
  );
}
