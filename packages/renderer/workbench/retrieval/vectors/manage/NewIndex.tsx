/*
 * Collects the name, length, distance and unfilterable metadata keys of a new index and creates it
 * in the given bucket. The draft keeps the fields as the user typed them; the list of keys is
 * parsed on each render for its check, and the number and the name are converted on saving. After
 * the index is created, its name goes to the parent, which can then select it.
 */
import {
  type IndexAddress,
  MAX_DIMENSION,
  MAX_UNFILTERABLE_KEYS,
} from '@corvane/bridge/workbench/vectors.ts';
import {
  SettingForm,
  useCheckedForm,
  useDraft,
  useSettingChange,
} from '../../../../bucket-settings/index.ts';
import { ChoiceField, InlineNotice, NumberField, TextField } from '../../../../ui/index.ts';
import { useCreateIndex } from './useIndexChanges.ts';
import { vectorNameFault } from './vectorNameFault.ts';

interface Props {
  bucket: Omit<IndexAddress, 'indexName'>;
  /** Gets its name, once it is there. */
  onMade: (name: string) => void;
  onCancel: () => void;
}

/**
 * The property names are what is sent as the metric, and the values are only labels, so a label
 * can change freely but a name cannot.
 */
const distances = { cosine: 'Cosine', euclidean: 'Euclidean' };
/**
 * The dimension is text because its field edits text. The cast keeps the distance to the two names
 * above; without it the type would be any string.
 */
const first = { name: '', dimension: '1024', distance: 'cosine' as keyof typeof distances, keys: '' };

/** What the user fills in for a new index. Nothing of it can be changed later. */
export function NewIndex({ bucket, onMade, onCancel }: Props) {
  const [{ name, dimension, distance, keys }, change] = useDraft(first);
  const create = useCreateIndex();
  // Blank parts vanish, because an empty string is falsy and flatMap drops the empty array put in
  // its place. So "text, , summary" gives text and summary, and an empty field gives no keys.
  const unfilterableKeys = keys.split(',').flatMap((key) => key.trim() || []);
  const saving = useSettingChange(
    async () => {
      // Trimmed once and used for the request, the parent and the message, so the parent selects
      // the very name that was created.
      const indexName = name.trim();
      await create({
        ...bucket,
        indexName,
        dimension: Number(dimension),
        distanceMetric: distance,
        unfilterableKeys,
      });
      // Comes after the request, so that a failed creation does not select an index that is not
      // there.
      onMade(indexName);
      return { title: 'Created', message: `Index '${indexName}' created` };
    },
    { permission: 's3vectors:CreateIndex' },
  );
  // Counts what is left after blanks are dropped, so a comma at the end does not use up a place. A
  // key typed twice counts twice.
  const tooMany =
    unfilterableKeys.length > MAX_UNFILTERABLE_KEYS
      ? `S3 Vectors takes at most ${MAX_UNFILTERABLE_KEYS} such keys.`
      : undefined;
  const { faults, submit } = useCheckedForm({ name: vectorNameFault(name), keys: tooMany }, saving.run);
  return (
    <SettingForm
      title="New index"
      detail={bucket.bucketName}
      submitLabel="Create"
      savingLabel="Creating..."
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <InlineNotice variant="warning" title="All of this is fixed for ever">
        For another length, distance or list of keys, the index has to be made and filled anew.
      </InlineNotice>
      <div className="grid @2xl:grid-cols-[1fr_8rem_10rem] items-start gap-4">
        <TextField
          label="Name"
          fault={faults.name}
          placeholder="manuals"
          autoFocus
          value={name}
          onChange={(next) => change({ name: next })}
        />
        <NumberField
          label="Dimensions"
          min={1}
          max={MAX_DIMENSION}
          value={dimension}
          onChange={(next) => change({ dimension: next })}
        />
        <ChoiceField
          label="Distance"
          choices={distances}
          value={distance}
          onChange={(next) => change({ distance: next })}
        />
      </div>
      <p className="-mt-2 text-muted text-xs">
        An index takes vectors with exactly as many numbers as it has dimensions. The model that makes them
        decides how many, and which distance fits.
      </p>
      <TextField
        label="Metadata that no filter asks for (optional)"
        fault={faults.keys}
        hint="Names of keys with a comma between them, such as the text itself. All other metadata of a vector can have 2 KB at most."
        placeholder="text, summary"
        value={keys}
        onChange={(next) => change({ keys: next })}
      />
    </SettingForm>
  );
}
