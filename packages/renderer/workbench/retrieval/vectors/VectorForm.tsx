/*
 * Takes a key, values and metadata as text, checks them, and puts the result into the index as one
 * vector. The same form serves a new vector and an existing one; the optional vector decides the
 * title, the first text of the fields and whether the key can be typed. The draft holds only
 * strings, which are parsed again on each render to find faults. Submitting goes through
 * useCheckedForm, which is given the faults and the saving to run.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { SettingForm, useCheckedForm, useDraft, useSettingChange } from '../../../bucket-settings/index.ts';
import { Field, Textarea, TextField } from '../../../ui/index.ts';
import { readJsonObject } from './readJsonObject.ts';
import { usePutVectors } from './useVectors.ts';
import { readVectorValues, valuesFault } from './vectorValues.ts';

interface Props {
  index: IndexAddress;
  /** How many numbers its vectors have. */
  dimension: number;
  /** The vector that is changed; a new one without it. */
  vector?: { key: string; values: number[]; metadata?: unknown };
  onSaved: (key: string) => void;
  onCancel: () => void;
}

/** What the user fills in for a vector. It takes the place of one with the same key. */
export function VectorForm({ index, dimension, vector, onSaved, onCancel }: Props) {
  // Values are written on one line, such as [0.12,-0.5], and metadata is indented by two spaces
  // for reading. A vector without metadata begins with an empty field.
  const [{ key, values, metadata }, change] = useDraft({
    key: vector?.key ?? '',
    values: vector ? JSON.stringify(vector.values) : '',
    metadata: vector?.metadata ? JSON.stringify(vector.metadata, undefined, 2) : '',
  });
  // One result gives both the fault under the field and the value that is sent, so the two cannot
  // disagree.
  const read = readJsonObject(metadata);
  const put = usePutVectors();
  const saving = useSettingChange(
    async () => {
      // The exclamation mark relies on valuesFault having accepted the same text before the run.
      // All three parts are sent even if one has changed, since a put replaces the whole vector
      // and would drop metadata that is left out.
      await put({ ...index, vectors: [{ key, values: readVectorValues(values)!, metadata: read.value }] });
      onSaved(key);
      return { title: 'Saved', message: 'The index can take a moment to show it' };
    },
    { permission: 's3vectors:PutVectors', tellsDeclined: false },
  );
  const { faults, submit } = useCheckedForm(
    {
      key: key ? undefined : 'A vector needs a key.',
      values: valuesFault(values, dimension),
      metadata: read.fault,
    },
    saving.run,
  );
  // The key of an existing vector is read-only: a put under another key would add a second vector
  // and leave the first in place.
  return (
    <SettingForm
      title={vector ? 'Change the vector' : 'New vector'}
      submitLabel="Save"
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <TextField
        label="Key"
        fault={faults.key}
        hint={vector ? undefined : 'One with the same key is replaced.'}
        readOnly={vector !== undefined}
        autoFocus={!vector}
        value={key}
        onChange={(next) => change({ key: next })}
      />
      <Field label="Values" fault={faults.values}>
        {(attributes) => (
          <Textarea
            {...attributes}
            className="max-h-40 font-mono text-code"
            placeholder="[0.12, -0.5, …]"
            value={values}
            onChange={({ target }) => change({ values: target.value })}
          />
        )}
      </Field>
      <Field label="Metadata (optional)" fault={faults.metadata}>
        {(attributes) => (
          <Textarea
            {...attributes}
            className="max-h-60 font-mono text-code"
            placeholder='{"s3Uri": "s3://manuals/pump.pdf", "page": 7}'
            value={metadata}
            onChange={({ target }) => change({ metadata: target.value })}
          />
        )}
      </Field>
    </SettingForm>
  );
}
