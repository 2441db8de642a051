/*
 * Draws the form of a new job from a draft that the parent holds, and keeps no state of its own.
 * Each field reports just the part of the draft that it changes, and the new value comes back
 * through the props. The chosen operation decides which further fields appear between the priority
 * and the manifest. Nothing is checked here: what is typed goes into the draft as it is.
 */
import { ChoiceField, Field, Textarea, TextField } from '../../../ui/index.ts';
import { batchOperations } from '../batchOperations.ts';
import type { BatchJobDraft } from './batchJobDraft.ts';

/**
 * Shared by the whole form and by the fields of the operation, which write to the same draft.
 */
interface Props {
  draft: BatchJobDraft;
  /**
   * Gets only the changed keys, so the receiver has to merge them into the draft and not replace
   * it.
   */
  onChange: (changed: Partial<BatchJobDraft>) => void;
}

/** What the user fills in for a job: what it does, to which objects, and in whose name. */
export function BatchJobFields({ draft, onChange }: Props) {
  // The grid has two columns. The fields of an operation have to fill whole rows, or those after
  // them would shift to the other column.
  return (
    <div className="grid grid-cols-2 items-start gap-4">
      <ChoiceField
        label="Operation"
        name="Batch operation"
        choices={batchOperations}
        value={draft.operation}
        onChange={(operation) => onChange({ operation })}
      />
      <TextField
        label="Priority"
        aria-label="Batch job priority"
        hint="Jobs with a higher number come first"
        type="number"
        value={draft.priority}
        onChange={(priority) => onChange({ priority })}
      />
      <OperationFields draft={draft} onChange={onChange} />
      <TextField
        label="Manifest Object"
        aria-label="Batch manifest object ARN"
        hint="A CSV list with a bucket and a key in each row, or the manifest.json of an S3 Inventory report"
        value={draft.manifestArn}
        onChange={(manifestArn) => onChange({ manifestArn })}
      />
      <TextField
        label="Manifest ETag"
        aria-label="Batch manifest ETag"
        hint="Ties the job to this very version of the list"
        placeholder="Manifest ETag"
        value={draft.eTag}
        onChange={(eTag) => onChange({ eTag })}
      />
      <TextField
        label="IAM Role"
        aria-label="Batch role ARN"
        hint="S3 works in its name, so it needs the rights for the operation, the manifest and the report"
        placeholder="arn:aws:iam::123456789012:role/S3BatchRole"
        value={draft.roleArn}
        onChange={(roleArn) => onChange({ roleArn })}
      />
      <TextField
        label="Report Bucket"
        aria-label="Batch report bucket ARN"
        hint="Gets a list of how each object went, under batch-reports/"
        value={draft.reportArn}
        onChange={(reportArn) => onChange({ reportArn })}
      />
      <div className="col-span-2">
        <TextField
          label="Description"
          aria-label="Batch job description"
          placeholder="Description"
          value={draft.description}
          onChange={(description) => onChange({ description })}
        />
      </div>
    </div>
  );
}

/** What only the chosen operation needs. */
function OperationFields({ draft, onChange }: Props) {
  // Each operation in batchOperations has its case here. One that is added there needs a case too,
  // or the form would show no fields for it.
  switch (draft.operation) {
    // The tags stay one text in the draft, such as “team=film” on one line and “year=2026” on the
    // next, so half-typed lines are kept as they are.
    case 'S3PutObjectTagging':
      return (
        <div className="col-span-2">
          <Field label="Tags" hint="They take the place of all tags that an object has">
            {(attributes) => (
              <Textarea
                {...attributes}
                aria-label="Batch tags"
                placeholder="key=value, one per line"
                rows={3}
                value={draft.tags}
                onChange={({ target }) => onChange({ tags: target.value })}
              />
            )}
          </Field>
        </div>
      );
    case 'S3PutObjectCopy':
      return (
        <div className="col-span-2">
          <TextField
            label="Copy Target"
            aria-label="Batch copy target bucket ARN"
            placeholder="arn:aws:s3:::destination-bucket"
            value={draft.copyTarget}
            onChange={(copyTarget) => onChange({ copyTarget })}
          />
        </div>
      );
    // A fragment, so that both fields are cells of the grid themselves and share one row. The keys
    // of the tiers are the values that the job carries: choosing “Bulk” sends BULK.
    case 'S3InitiateRestoreObject':
      return (
        <>
          <TextField
            label="Days"
            aria-label="Batch restore days"
            hint="How long the restored copies stay"
            type="number"
            value={draft.restoreDays}
            onChange={(restoreDays) => onChange({ restoreDays })}
          />
          <ChoiceField
            label="Tier"
            name="Batch restore tier"
            choices={{ BULK: 'Bulk', STANDARD: 'Standard' }}
            value={draft.restoreTier}
            onChange={(restoreTier) => onChange({ restoreTier })}
          />
        </>
      );
    // This operation runs the function for the objects of the manifest, so the function is the
    // only thing to add.
    case 'LambdaInvoke':
      return (
        <div className="col-span-2">
          <TextField
            label="Function"
            aria-label="Batch Lambda ARN"
            placeholder="arn:aws:lambda:region:account:function:name"
            value={draft.functionArn}
            onChange={(functionArn) => onChange({ functionArn })}
          />
        </div>
      );
    // Removing tags needs no details. With null, the manifest and its ETag move up to the row
    // below the operation and the priority.
    case 'S3DeleteObjectTagging':
      return null;
  }
}
