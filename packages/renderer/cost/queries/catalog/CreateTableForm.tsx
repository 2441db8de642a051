/*
 * Builds a Glue table over an S3 folder from one draft, which the user fills by hand or from a
 * reading of the files. The column texts are parsed at each render, and the same parsed lists feed
 * both the checks and the request. Two separate actions run on the draft: `reading` infers format
 * and columns and writes them back into it, `saving` creates the table and reports its name. For a
 * partitioned table the success notice also offers a statement that loads the partitions, which
 * goes out through `onQuery`.
 */
import type { CreateTableRequest, TableFormat } from '@corvane/bridge/cost/glue.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FileSearch } from 'lucide-react';
import { useState } from 'react';
import { answerOf } from '../../../answers/answerOf.ts';
import { SettingForm, useCheckedForm, useDraft, useSettingChange } from '../../../bucket-settings/index.ts';
import { useChange } from '../../../requests/index.ts';
import {
  Button,
  ChoiceField,
  Field,
  InlineNotice,
  NumberField,
  OptionCard,
  Textarea,
  TextField,
} from '../../../ui/index.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';
import { faultOfColumns, readColumns, writeColumns } from './tableColumns.ts';

interface Props {
  database: string;
  /**
   * Only the starting value of the draft: the checks, the reading and the request all use
   * `draft.location`, which the user can edit.
   */
  location: string;
  onCancel: () => void;
  onCreated: (name: string) => void;
  /**
   * Gets the statement that loads partitions, when the user picks that action in the success
   * notice.
   */
  onQuery: (query: string) => void;
}

/**
 * Typed as a full `Record`, so a format added to `TableFormat` without a label here fails to
 * compile.
 */
const formatNames: Record<TableFormat, string> = {
  CSV: 'CSV',
  TSV: 'TSV',
  JSON: 'JSON, one object a line',
  PARQUET: 'Parquet',
  ORC: 'ORC',
};
const compressionNames = { AUTO: 'Find out', NONE: 'None', GZIP: 'GZIP', BZIP2: 'BZIP2' };

/** Statements that define tables take no double quotes. */
const quoteForDdl = (name: string) => `\`${name.replaceAll('`', '``')}\``;
const isAddress = (location: string) => /^s3a?:\/\/[^/]/i.test(location);

/** What the files at an address such as s3://bucket/folder/ tell of their columns. */
async function inferTable(location: string) {
  const [, bucketName = '', prefix = ''] = /^s3a?:\/\/([^/]+)\/?(.*)$/is.exec(location.trim()) ?? [];
  return await answerOf(api.zavuLakehouseInferPrefix({ bucketName, prefix }));
}

/** Makes a table over all objects of a folder. */
export function CreateTableForm({ database, location, onCancel, onCreated, onQuery }: Props) {
  const { region } = useAthenaConfig();
  // Keeps values for all formats at once, so a delimiter typed for CSV is still there after a
  // switch to Parquet and back. `headerLines` is text because its field edits text; it becomes a
  // number in the request.
  const [draft, change] = useDraft({
    name: '',
    location,
    format: 'CSV' as TableFormat,
    delimiter: ',',
    headerLines: '1',
    compression: 'AUTO' as NonNullable<CreateTableRequest['compression']>,
    isQuoted: false,
    columns: '',
    partitions: '',
  });
  // Kept apart from the draft because they belong to the last successful reading. Each such
  // reading replaces them, and edits of the draft leave them standing.
  const [warnings, setWarnings] = useState<readonly string[]>([]);
  // A line without a type stays in the list with an empty type, so that `faultOfColumns` can name
  // it.
  const columns = readColumns(draft.columns);
  const partitionKeys = readColumns(draft.partitions);
  // JSON counts as text and can be compressed, but it has neither header lines nor a delimiter;
  // Parquet and ORC show none of these fields.
  const isText = draft.format === 'CSV' || draft.format === 'TSV' || draft.format === 'JSON';
  const hasLines = draft.format === 'CSV' || draft.format === 'TSV';

  const create = useChange({
    // Sends only the options that the chosen format has, whatever else the draft still holds. An
    // untouched CSV draft sends the delimiter `,`, `skipHeader: 1` and compression `AUTO`; JSON
    // sends the compression alone of these, and Parquet none.
    request: () =>
      api.glueCreateTableFromS3Prefix({
        region,
        database,
        tableName: draft.name,
        s3Location: draft.location,
        format: draft.format,
        columns,
        partitionKeys,
        ...(draft.format === 'CSV' && {
          fieldDelimiter: draft.delimiter,
          ...(draft.isQuoted && { isQuoted: true }),
        }),
        ...(hasLines && { skipHeader: Number(draft.headerLines) }),
        ...(isText && { compression: draft.compression }),
      }),
    name: 'Creation',
    review: () => ({
      operation: 'glue-catalog-create',
      region,
      resource: `${database}.${draft.name}`,
      details: [`Over all objects in ${draft.location}`],
    }),
    touches: () => [['glueTables']],
  });
  const saving = useSettingChange(
    async () => {
      // A creation can succeed and still carry a warning, which goes into the notice.
      const { warning } = await create();
      onCreated(draft.name);
      const isPartitioned = partitionKeys.length > 0;
      // Absent entries are `undefined` or `false` and are filtered out. With neither a warning nor
      // partitions the message is empty, so the notice falls back to the table's name in its
      // default look; otherwise it becomes a warning that stays for 30 seconds.
      const news = [warning, isPartitioned && 'A query finds rows once the partitions are loaded.'];
      const message = news.filter(Boolean).join(' ');
      return {
        title: 'Table created',
        message: message || draft.name,
        ...(message && { variant: 'warning' as const, duration: 30_000 }),
        ...(isPartitioned && {
          action: {
            label: 'Load partitions',
            // For the table `sales` in `lake` this is MSCK REPAIR TABLE `lake`.`sales`. The
            // statement finds folders named like `year=2026/` and adds them to the catalog as
            // partitions, without which Athena returns no rows from them.
            onClick: () => onQuery(`MSCK REPAIR TABLE ${[database, draft.name].map(quoteForDdl).join('.')}`),
          },
        }),
      };
    },
    { title: 'The table was not created', permission: 'glue:CreateTable', tellsDeclined: false },
  );
  // Has its own pending state and problem, separate from `saving`, so they can show at the reading
  // button.
  const reading = useSettingChange(
    async () => {
      const found = await inferTable(draft.location);
      setWarnings(found.warnings);
      // Overwrites columns the user has typed, but leaves the name, the folder and the partition
      // columns alone. Delimiter and header lines change together, and only when a delimiter was
      // found.
      change({
        format: found.format,
        compression: found.compression,
        isQuoted: found.isQuoted,
        columns: writeColumns(found.columns),
        ...(found.fieldDelimiter && { delimiter: found.fieldDelimiter, headerLines: `${found.headerLines}` }),
      });
      return undefined;
    },
    { title: 'The files could not be read', permission: 's3:GetObject' },
  );
  // Partition keys are checked together with the columns, as one name may not stand in both: `id
  // int` above and `ID string` below gives “id” is listed twice. A fault within the columns
  // themselves therefore turns up under both keys, and the partition field hides its text when the
  // two are equal. The delimiter is checked for CSV alone, since no other format shows its field.
  const { faults, submit } = useCheckedForm(
    {
      name: draft.name ? undefined : 'Enter a name.',
      location: isAddress(draft.location) ? undefined : 'Enter an address such as s3://bucket/folder/.',
      delimiter:
        draft.delimiter || draft.format !== 'CSV' ? undefined : 'Enter what stands between the values.',
      columns: columns.length ? faultOfColumns(columns) : 'Name at least one column.',
      partitions: faultOfColumns([...columns, ...partitionKeys]),
    },
    saving.run,
  );
  return (
    <SettingForm
      title={`New table in ${visibleName(database)}`}
      submitLabel="Create table"
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <TextField
          label="Name"
          fault={faults.name}
          value={draft.name}
          onChange={(name) => change({ name: name.trim() })}
        />
        <TextField
          label="Folder"
          fault={faults.location}
          hint="All objects in it count, also those in its folders."
          value={draft.location}
          onChange={(next) => change({ location: next })}
        />
      </div>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button
          variant="outline"
          disabled={!isAddress(draft.location)}
          loading={reading.isPending}
          onClick={reading.run}
        >
          <FileSearch aria-hidden />
          Read the columns from the files
        </Button>
        <p className="text-muted text-xs">It looks at the beginning of a few of them.</p>
      </div>
      {reading.problem && <InlineNotice variant="danger">{reading.problem}</InlineNotice>}
      {warnings.length > 0 && (
        <InlineNotice variant="warning" title="Look at this first">
          {warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
        </InlineNotice>
      )}
      <div className="grid items-start gap-4 sm:grid-cols-4">
        <ChoiceField
          label="Format"
          choices={formatNames}
          value={draft.format}
          onChange={(format) => change({ format })}
        />
        {isText && (
          <ChoiceField
            label="Compression"
            choices={compressionNames}
            value={draft.compression}
            onChange={(compression) => change({ compression })}
          />
        )}
        {hasLines && (
          <NumberField
            label="Header lines"
            min={0}
            max={1000}
            value={draft.headerLines}
            onChange={(headerLines) => change({ headerLines })}
          />
        )}
        {draft.format === 'CSV' && (
          <TextField
            label="Delimiter"
            fault={faults.delimiter}
            value={draft.delimiter}
            onChange={(delimiter) => change({ delimiter })}
          />
        )}
      </div>
      {draft.format === 'CSV' && (
        <OptionCard
          label="Values can stand in quotes"
          detail="A delimiter within quotes splits no value then. Athena reads all columns as text."
          checked={draft.isQuoted}
          onChange={(isQuoted) => change({ isQuoted })}
        />
      )}
      <ColumnsField
        label="Columns"
        placeholder={'id bigint\nname string\nprice decimal(10,2)'}
        fault={faults.columns}
        hint="One a line, in the order of the files: its name, then its type."
        value={draft.columns}
        onChange={(next) => change({ columns: next })}
      />
      <ColumnsField
        label="Partition columns"
        placeholder="year int"
        fault={faults.partitions === faults.columns ? undefined : faults.partitions}
        hint="Only for folders such as year=2026/. A query that names their values reads those folders alone."
        value={draft.partitions}
        onChange={(next) => change({ partitions: next })}
      />
    </SettingForm>
  );
}

interface ColumnsFieldProps {
  label: string;
  placeholder: string;
  fault: string | undefined;
  hint: string;
  value: string;
  onChange: (value: string) => void;
}

/**
 * Label, hint and fault go to `Field`, whose child function receives the attributes that the
 * textarea must carry. Callers get the plain text instead of the event.
 */
function ColumnsField({ placeholder, value, onChange, ...texts }: ColumnsFieldProps) {
  return (
    <Field {...texts}>
      {(attributes) => (
        <Textarea
          {...attributes}
          placeholder={placeholder}
          className="font-mono text-code"
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </Field>
  );
}
