/*
 * Collects a name and an optional KMS key for a new vector bucket and creates it in the given
 * Region. The name is checked before saving starts, and the key is sent as typed, apart from the
 * spaces around it. Once the request has succeeded, the parent gets the name.
 */
import {
  SettingForm,
  useCheckedForm,
  useDraft,
  useSettingChange,
} from '../../../../bucket-settings/index.ts';
import { TextField } from '../../../../ui/index.ts';
import { useCreateVectorBucket } from './useIndexChanges.ts';
import { vectorNameFault } from './vectorNameFault.ts';

interface Props {
  region: string;
  /** Gets its name, once it is there. */
  onMade: (name: string) => void;
  onCancel: () => void;
}

/** What the user fills in for a new vector bucket. */
export function NewVectorBucket({ region, onMade, onCancel }: Props) {
  const [{ name, kmsKeyArn }, change] = useDraft({ name: '', kmsKeyArn: '' });
  const create = useCreateVectorBucket();
  const saving = useSettingChange(
    async () => {
      // A key field that is empty or has only spaces becomes undefined, so the request names no
      // key instead of an empty one.
      await create({ region, bucketName: name.trim(), kmsKeyArn: kmsKeyArn.trim() || undefined });
      // Gets the trimmed name, as the request did. With the spaces left in, the parent would look
      // for a bucket by a name that it does not have.
      onMade(name.trim());
      return { title: 'Created', message: `Vector bucket '${name.trim()}' created` };
    },
    { permission: 's3vectors:CreateVectorBucket' },
  );
  const { faults, submit } = useCheckedForm({ name: vectorNameFault(name) }, saving.run);
  return (
    <SettingForm
      title="New vector bucket"
      detail={region}
      submitLabel="Create"
      savingLabel="Creating..."
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <div className="grid @2xl:grid-cols-2 items-start gap-4">
        <TextField
          label="Name"
          fault={faults.name}
          placeholder="embeddings"
          autoFocus
          value={name}
          onChange={(next) => change({ name: next })}
        />
        <TextField
          label="KMS key ARN (optional)"
          hint="Without one, S3 encrypts with a key of its own. This cannot be changed later."
          placeholder="arn:aws:kms:…"
          value={kmsKeyArn}
          onChange={(next) => change({ kmsKeyArn: next })}
        />
      </div>
    </SettingForm>
  );
}
