/*
 * Collects what is needed to make a knowledge base from a folder in S3, creates it and hands the
 * resulting ingestion to the caller. Defaults and the user's kept edits are merged into one draft
 * on each render, and the form's fields, the checks and the request read from that draft. A submit
 * goes through the checked form to the create call; after success the edits are dropped before the
 * caller is told. A read-only profile gets a reason and a held form.
 */
import { type EmbeddingModelId, embeddingModels } from '@corvane/bridge/workbench/embeddingModels.ts';
import type { IngestionAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { SettingForm, useCheckedForm, useSettingChange } from '../../../bucket-settings/index.ts';
import { useKeptEdits } from '../../../hooks/useKeptEdits.ts';
import { ChoiceField, TextField } from '../../../ui/index.ts';
import { ReadOnlyReason } from '../../ReadOnlyReason.tsx';
import { useReadOnlyProfileGuard } from '../../useReadOnlyProfileGuard.ts';
import { WorkbenchPanel } from '../../WorkbenchPanel.tsx';
import { vectorNameFault } from '../vectors/manage/vectorNameFault.ts';
import { RoleField } from './RoleField.tsx';
import { nameFault, nameOfFolder, readFolder } from './readFolder.ts';
import { useCreateFromPrefix } from './useKnowledgeBases.ts';

interface Props {
  region: string;
  /** The folder that is open in Browse; empty when none is. */
  folder: string;
  /** Hears what was made, and that its folder is being read. */
  onMade: (ingestion: IngestionAddress) => void;
}

/**
 * The complete set of form values. The kept edits are a partial of it, which is how a field the
 * user touched is told from one that still shows its default.
 */
interface Draft {
  folder: string;
  name: string;
  roleArn: string;
  modelId: EmbeddingModelId;
  vectorBucketName: string;
}

/**
 * Turns the model table into id-to-name choices for the field. The cast is needed because
 * Object.fromEntries widens the keys to plain strings.
 */
const models = Object.fromEntries(
  Object.entries(embeddingModels).map(([id, { name }]) => [id, name]),
) as Record<EmbeddingModelId, string>;

/** Makes a folder of texts into something that answers questions. */
export function PrefixKnowledgeBase({ region, folder, onMade }: Props) {
  const isReadOnly = useReadOnlyProfileGuard();
  const [edits, keep] = useKeptEdits<Partial<Draft>>('knowledge base from a prefix');
  // A typed folder wins over the one open in Browse, even when the user has cleared it, since ??
  // falls back on undefined or null but not on an empty string.
  const address = edits?.folder ?? folder;
  const draft: Draft = {
    name: nameOfFolder(address),
    roleArn: '',
    modelId: 'amazon.titan-embed-text-v2:0',
    vectorBucketName: 'knowledge-bases',
    ...edits,
    folder: address,
  };
  // Stores the touched fields and not the whole draft. Keeping the draft would freeze the
  // suggested name, which could then no longer follow a changed folder.
  const change = (changed: Partial<Draft>) => keep({ ...edits, ...changed });
  const create = useCreateFromPrefix();
  const creating = useSettingChange(
    async () => {
      // Takes out the fields that need work before sending; what remains in rest is the model id.
      // The region is not part of the request, which carries the bucket and prefix read from the
      // folder instead.
      const { folder, name, roleArn, vectorBucketName, ...rest } = draft;
      // The assertion on readFolder relies on the folder check below, which reports a fault for an
      // address that cannot be read. Text fields are trimmed here because the draft keeps them
      // exactly as typed.
      const { ingestion } = await create({
        ...rest,
        ...readFolder(folder)!,
        name: name.trim(),
        roleArn: roleArn.trim(),
        vectorBucketName: vectorBucketName.trim(),
      });
      // Reached once the creation has succeeded. If it throws, the edits stay, so the user can
      // correct them and try again.
      keep(undefined);
      onMade(ingestion);
      return { title: 'Knowledge base created', message: 'Bedrock is reading the folder now' };
    },
    { title: 'The knowledge base is not there yet', tellsDeclined: false },
  );
  // An undefined entry means that the field has no fault. The role is checked for presence alone,
  // so a malformed ARN passes here.
  const { faults, submit } = useCheckedForm(
    {
      folder: readFolder(draft.folder) ? undefined : 'Enter an address such as s3://bucket/folder/.',
      name: nameFault(draft.name),
      roleArn: draft.roleArn.trim() ? undefined : 'Bedrock needs a role to read the folder with.',
      vectorBucketName: vectorNameFault(draft.vectorBucketName),
    },
    creating.run,
  );
  return (
    <WorkbenchPanel
      panel="prefix-knowledge-base"
      title="Knowledge base from a folder"
      description="Amazon Bedrock reads the texts of a folder, and you ask them questions in your own words. The files stay as they are."
    >
      <div className="grid grid-cols-1 gap-4">
        <h3 className="sr-only">What it is made of</h3>
        {isReadOnly && <ReadOnlyReason what="creating knowledge bases" />}
        <SettingForm
          title="New knowledge base"
          submitLabel="Create and read the folder"
          savingLabel="Creating… This takes a minute"
          saving={creating}
          isHeld={isReadOnly}
          isUnsaved={edits !== undefined}
          onSubmit={submit}
        >
          <div className="grid @2xl:grid-cols-2 items-start gap-4">
            <TextField
              label="Folder"
              placeholder="s3://bucket/folder/"
              hint="All of it is made in the Region of its bucket."
              fault={faults.folder}
              value={draft.folder}
              onChange={(next) => change({ folder: next })}
            />
            <TextField
              label="Name"
              hint="Its index is called the same."
              fault={faults.name}
              value={draft.name}
              onChange={(name) => change({ name })}
            />
            <RoleField
              region={region}
              fault={faults.roleArn}
              value={draft.roleArn}
              onChange={(roleArn) => change({ roleArn })}
            />
            <ChoiceField
              label="Model"
              hint="It reads the texts and your questions, and cannot be changed later. Your account needs access to it."
              choices={models}
              value={draft.modelId}
              onChange={(modelId) => change({ modelId })}
            />
            <TextField
              label="Vector bucket"
              hint="It is made if there is none of this name."
              fault={faults.vectorBucketName}
              value={draft.vectorBucketName}
              onChange={(vectorBucketName) => change({ vectorBucketName })}
            />
          </div>
        </SettingForm>
      </div>
    </WorkbenchPanel>
  );
}
