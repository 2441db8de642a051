/*
 * Lets the user walk from table bucket to namespace to table, then offers a query on the table
 * found. The state lives in the choice that the parent passes in; this code only shows it and
 * reports each pick through choose. The list of buckets decides what appears at all: a failure or
 * an empty list takes the place of the three fields. Failures of the two lower lists are shown
 * below the fields, which stay in view.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Play, Table2 } from 'lucide-react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { Button, ChoiceField, PageState } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import type { AskedQuery } from '../queries/askedQuery.ts';
import { quoteAthenaIdentifier } from '../queries/quoteAthenaIdentifier.ts';
import { catalogOfTableBucket } from './tableStatements.ts';
import { itemsOf, type useTableChoice } from './useTableChoice.ts';

interface Props {
  region: string;
  choice: ReturnType<typeof useTableChoice>;
  onAsk: (query: AskedQuery) => void;
}

/** Leads through a table bucket to one of its tables. */
export function TableBrowser({ region, choice, onAsk }: Props) {
  const { buckets } = choice;
  return (
    <WorkbenchPanel
      panel="table-buckets"
      title="Table buckets"
      description={`S3 keeps tables for queries in buckets of their own. These are in ${region}.`}
    >
      <SettingReading
        reading={buckets}
        what="table buckets"
        permission="s3tables:ListTableBuckets"
        loadingText="Loading table buckets"
      >
        {(found) =>
          found.length === 0 ? (
            <PageState
              variant="empty"
              icon={<Table2 />}
              title={`No table buckets in ${region}`}
              description="A table bucket in another Region shows once you switch to that."
            />
          ) : (
            <Levels choice={choice} onAsk={onAsk} />
          )
        }
      </SettingReading>
    </WorkbenchPanel>
  );
}

/**
 * The raw name stays the key and only the label goes through visibleName, so what is picked and
 * later put into a statement is the real name.
 */
const named = (items: readonly { name: string }[]) =>
  Object.fromEntries(items.map(({ name }) => [name, visibleName(name)]));

function Levels({ choice, onAsk }: Omit<Props, 'region'>) {
  const { buckets, bucket, namespaces, namespace, tables, table, choose } = choice;
  // Levels is rendered only when at least one bucket was found, and the assertion rests on the
  // choice having a bucket in that case.
  const tableBucketArn = bucket!.arn;
  // Each field passes on the levels above it and leaves out those below, so picking another bucket
  // does not carry along a namespace or table of the old one. The two SettingReading blocks are
  // mounted only after a loading error, which is why their loading text is empty and their content
  // is null.
  return (
    <>
      <div className="grid @xl:grid-cols-3 items-start gap-4">
        <ChoiceField
          label="Table bucket"
          choices={Object.fromEntries(itemsOf(buckets).map(({ arn, name }) => [arn, visibleName(name)]))}
          value={tableBucketArn}
          onChange={(arn) => choose({ tableBucketArn: arn })}
        />
        <ChoiceField
          label="Namespace"
          choices={named(itemsOf(namespaces))}
          value={namespace}
          placeholder={placeholderOf(namespaces, 'namespaces')}
          disabled={!namespace}
          onChange={(next) => choose({ tableBucketArn, namespace: next })}
        />
        <ChoiceField
          label="Table"
          choices={named(itemsOf(tables))}
          value={table?.name ?? ''}
          placeholder={namespace ? placeholderOf(tables, 'tables') : ''}
          disabled={!table}
          onChange={(name) => choose({ tableBucketArn, namespace, name })}
        />
      </div>
      {namespaces.isLoadingError && (
        <SettingReading
          reading={namespaces}
          what="namespaces"
          permission="s3tables:ListNamespaces"
          loadingText=""
        >
          {() => null}
        </SettingReading>
      )}
      {tables.isLoadingError && (
        <SettingReading reading={tables} what="tables" permission="s3tables:ListTables" loadingText="">
          {() => null}
        </SettingReading>
      )}
      {table && (
        <Button
          variant="outline"
          className="w-fit"
          onClick={() => {
            const address = [catalogOfTableBucket(table.bucketName), table.namespace, table.name];
            // Each part is quoted by itself before the dots are added, since a catalog such as
            // s3tablescatalog/web-shop contains a slash. For the table orders in sales this gives
            // a name of three parts, limited to 100 rows.
            const draft = `SELECT *\nFROM ${address.map(quoteAthenaIdentifier).join('.')}\nLIMIT 100`;
            onAsk({ draft });
          }}
        >
          <Play aria-hidden />
          Query the table
        </Button>
      )}
    </>
  );
}

function placeholderOf(reading: { isPending: boolean; isLoadingError: boolean }, what: string): string {
  // Pending is tested first, then failure; only a list that did load may claim that there is
  // nothing in it.
  if (reading.isPending) return 'Loading…';
  return reading.isLoadingError ? 'Not known' : `No ${what}`;
}
