import type { CreateTableRequest, TableFormat } from '@corvane/bridge/cost/glue.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { SettingForm, useCheckedForm, useDraft, useSettingChange } from '../../../bucket-settings/index.ts';
import { useChange } from '../../../requests/index.ts';
import { ChoiceField, Field, NumberField, Textarea, TextField } from '../../../ui/index.ts';
import { useAthenaConfig } from '../useAthenaConfig.ts';
import { faultOfColumns, readColumns } from './tableColumns.ts';

interface Props {
  database: string;
  location: string;
  onCancel: () => void;
  onCreated: (name: string) => void;
}

const formatNames: Record<TableFormat, string> = {
  CSV: 'CSV',
  TSV: 'TSV',
  JSON: 'JSON, one object a line',
  PARQUET: 'Parquet',
  ORC: 'ORC',
};
const compressionNames = { AUTO: 'Find out', NONE: 'None', GZIP: 'GZIP', BZIP2: 'BZIP2' };

/** Makes a table over all objects of a folder. */
export function CreateTableForm({ database, location, onCancel, onCreated }: Props) {
  const { region } = useAthenaConfig();
  const [draft, change] = useDraft({
    name: '',
    location,
    format: 'CSV' as TableFormat,
    delimiter: ',',
    headerLines: '1',
    compression: 'AUTO' as NonNullable<CreateTableRequest['compression']>,
    columns: '',
    partitions: '',
  });
  const columns = readColumns(draft.columns);
  const partitionKeys = readColumns(draft.partitions);
  const isText = draft.format === 'CSV' || draft.format === 'TSV' || draft.format === 'JSON';
  const hasLines = draft.format === 'CSV' || draft.format === 'TSV';

  const create = useChange({
    request: () =>
      api.glueCreateTableFromS3Prefix({
        region,
        database,
        tableName: draft.name,
        s3Location: draft.location,
        format: draft.format,
        columns,
        partitionKeys,
        ...(draft.format === 'CSV' && { fieldDelimiter: draft.delimiter }),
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
      const { warning } = await create();
      onCreated(draft.name);
      return {
        title: 'Table created',
        message: warning ?? draft.name,
        ...(warning && { variant: 'warning' as const, duration: 10_000 }),
      };
    },
    { title: 'The table was not created', permission: 'glue:CreateTable', tellsDeclined: false },
  );
  const { faults, submit } = useCheckedForm(
    {
      name: draft.name ? undefined : 'Enter a name.',
      location: /^s3a?:\/\/[^/]/i.test(draft.location)
        ? undefined
        : 'Enter an address such as s3://bucket/folder/.',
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
