/*
 * Shows the copy options of a transfer form and sums them up in the section's description. The
 * component keeps no state: each field reports just its own change through onChange, and the form
 * that comes back in sets both the fields and the summary.
 */
import { ChoiceField, CollapsibleSection, NumberField, OptionCard, TextField } from '../../ui/index.ts';
import { routeNames } from '../routeNames.ts';
import { concurrencyOf, type TransferForm } from './transferForm.ts';

interface Props {
  form: TransferForm;
  onChange: (changes: Partial<TransferForm>) => void;
}

/**
 * The keys are the values kept in the form, and the labels serve both the choices and the summary,
 * so a new value needs its label here once.
 */
const versions = { current: 'Current versions only', all: 'All versions and delete markers' };
const encryptions = { default: 'Bucket default', AES256: 'SSE-S3', 'aws:kms': 'SSE-KMS' };

/** How objects are copied, folded away: the usual way is right for most. What is chosen can be read without opening it. */
export function CopyBehavior({ form, onChange }: Props) {
  // The encryption also decides whether the KMS key field is drawn, which happens for 'aws:kms'
  // alone.
  const { strategy, versionMode, encryption } = form;
  return (
    <CollapsibleSection title="Copy behavior" description={describe(form)}>
      <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
        <ChoiceField
          label="Versions"
          name="Version mode"
          choices={versions}
          value={versionMode}
          onChange={(versionMode) => onChange({ versionMode })}
        />
        <ChoiceField
          label="Destination encryption"
          choices={encryptions}
          value={encryption}
          onChange={(encryption) => onChange({ encryption })}
        />
        {encryption === 'aws:kms' && (
          <div className="sm:col-span-2">
            <TextField
              label="KMS key"
              aria-label="Destination KMS key ARN"
              placeholder="Destination KMS key ARN"
              value={form.kmsKeyId}
              onChange={(kmsKeyId) => onChange({ kmsKeyId })}
            />
          </div>
        )}
        <ChoiceField
          label="Transfer path"
          name="Transfer strategy"
          choices={routeNames(form.destination.accountId)}
          value={strategy}
          onChange={(strategy) => onChange({ strategy })}
        />
        <NumberField
          label="Parallel objects"
          name="Transfer concurrency"
          min={1}
          max={16}
          value={form.concurrency}
          onChange={(concurrency) => onChange({ concurrency })}
        />
        <div className="grid gap-2 sm:col-span-2 sm:grid-cols-3">
          <OptionCard
            label="Preserve metadata"
            checked={form.preserveMetadata}
            onChange={(preserveMetadata) => onChange({ preserveMetadata })}
          />
          <OptionCard
            label="Preserve tags"
            checked={form.preserveTags}
            onChange={(preserveTags) => onChange({ preserveTags })}
          />
          <OptionCard
            label="Preserve storage class"
            checked={form.preserveStorageClass}
            onChange={(preserveStorageClass) => onChange({ preserveStorageClass })}
          />
        </div>
      </div>
    </CollapsibleSection>
  );
}

/**
 * Builds a line such as "Current versions only · Keeps metadata, tags · Encryption: SSE-S3 · …",
 * ending with the path and "4 at once".
 */
function describe(form: TransferForm): string {
  // An option that is off leaves false in the list, and filter(Boolean) removes it, so with only
  // tags switched on the text is "Keeps tags".
  const kept = [
    form.preserveMetadata && 'metadata',
    form.preserveTags && 'tags',
    form.preserveStorageClass && 'storage class',
  ].filter(Boolean);
  // The route's name is looked up for the chosen destination account, as in the field, so both
  // show the same words. The number of parallel objects goes through concurrencyOf, since the form
  // holds it as it was entered.
  return [
    versions[form.versionMode],
    kept.length > 0 ? `Keeps ${kept.join(', ')}` : 'Keeps no metadata, tags or storage class',
    `Encryption: ${encryptions[form.encryption]}`,
    `Path: ${routeNames(form.destination.accountId)[form.strategy]}`,
    `${concurrencyOf(form.concurrency)} at once`,
  ].join(' · ');
}
