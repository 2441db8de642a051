/*
 * Collects the settings of a new dashboard and sends them off. All fields write into one draft,
 * from which the faults are worked out on each render. Submitting goes through the check to
 * `saving.run`, which turns the draft into a spec, awaits the creation and then reports the new id
 * to the parent. The fields for buckets, Regions and export details come and go with what the
 * draft holds.
 */
import { type ReactNode, useId } from 'react';
import {
  Checkbox,
  FieldHint,
  Label,
  OptionCard,
  RadioGroup,
  RadioGroupOption,
  TextField,
} from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { useDraft } from '../setting/useDraft.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';
import {
  emptyStorageLensDraft,
  findStorageLensFaults,
  type StorageLensDraft,
  toStorageLensSpec,
} from './storageLensDraft.ts';
import { useCreateStorageLens } from './useStorageLens.ts';

interface Props {
  /** Where the dashboard is to be. */
  region: string;
  onCancel: () => void;
  /**
   * Gets the id as it was sent, with the blanks around it removed.
   */
  onCreated: (id: string) => void;
}

/**
 * The radio buttons follow the order of these entries. `satisfies` makes the compiler complain
 * when a scope of the draft has no label here.
 */
const scopes = {
  all: 'All buckets in the account',
  buckets: 'Selected buckets',
  regions: 'Selected Regions',
} satisfies Record<StorageLensDraft['scope'], string>;

/** What the user fills in for a new dashboard. */
export function StorageLensCreateForm({ region, onCancel, onCreated }: Props) {
  // The draft keeps the text as it was typed. Each field hands `change` just its own part, so a
  // field need not know about the others.
  const [draft, change] = useDraft(emptyStorageLensDraft);
  const create = useCreateStorageLens();
  const saving = useSettingChange(
    async () => {
      // Trimming and splitting happen here, not while typing. The message and `onCreated` use the
      // id of the spec, since ` studio ` in the draft is created as `studio`.
      const spec = toStorageLensSpec(draft);
      await create({ spec, region });
      // Must come after the awaited creation: if that rejects, neither this call nor the success
      // message is reached, and the parent hears of no dashboard that does not exist.
      onCreated(spec.id);
      return {
        title: 'Dashboard created',
        message: `Storage Lens "${spec.id}" created. It does not publish to CloudWatch: the S3 console shows its metrics.`,
      };
    },
    { title: 'Create failed', permission: 's3:PutStorageLensConfiguration' },
  );
  // `saving.run` is handed to the check and not to the form itself, so a draft with faults gets
  // neither to the review nor to the request.
  const { faults, submit } = useCheckedForm(findStorageLensFaults(draft), saving.run);
  // Either option alone makes the dashboard billed. Here this picks the hint;
  // `useCreateStorageLens` applies the same rule for its review, and the two have to agree.
  const isBilled = draft.hasActivityMetrics || draft.hasAdvancedMetrics;
  return (
    <SettingForm
      title="New dashboard"
      detail={`home Region ${region}`}
      name="Create Storage Lens configuration"
      submitLabel="Create dashboard"
      savingLabel="Creating…"
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <TextField
        label="Dashboard name"
        fault={faults.id}
        placeholder="team-dashboard"
        maxLength={64}
        value={draft.id}
        onChange={(id) => change({ id })}
      />
      <Label className="w-fit font-normal">
        <Checkbox
          aria-label="Enable dashboard"
          checked={draft.isEnabled}
          onCheckedChange={(state) => change({ isEnabled: state === true })}
        />
        Enabled
      </Label>
      <Group title="Scope">
        {(title) => (
          <RadioGroup
            aria-labelledby={title}
            value={draft.scope}
            onValueChange={(scope) => change({ scope: scope as StorageLensDraft['scope'] })}
            className="flex flex-wrap gap-x-6"
          >
            {Object.entries(scopes).map(([scope, label]) => (
              <RadioGroupOption key={scope} value={scope} title={label} />
            ))}
          </RadioGroup>
        )}
      </Group>
      {draft.scope === 'buckets' && (
        <TextField
          label="Buckets to include"
          fault={faults.buckets}
          placeholder="bucket-a, bucket-b"
          value={draft.buckets}
          onChange={(buckets) => change({ buckets })}
        />
      )}
      {draft.scope === 'regions' && (
        <TextField
          label="Regions to include"
          fault={faults.regions}
          placeholder="us-east-1, eu-west-1"
          value={draft.regions}
          onChange={(regions) => change({ regions })}
        />
      )}
      <Group title="Metrics">
        {() => (
          <>
            <div className="grid grid-cols-2 gap-2 max-md:grid-cols-1">
              <OptionCard
                checked={draft.hasActivityMetrics}
                onChange={(hasActivityMetrics) => change({ hasActivityMetrics })}
                label="Activity metrics (requests, bytes transferred)"
                name="Activity metrics"
              />
              <OptionCard
                checked={draft.hasAdvancedMetrics}
                onChange={(hasAdvancedMetrics) => change({ hasAdvancedMetrics })}
                label="Advanced cost-optimization and data-protection metrics"
              />
            </div>
            <FieldHint>
              {isBilled
                ? 'Advanced metrics and recommendations are billed monthly per million objects monitored (see S3 pricing). Free metrics cost nothing.'
                : 'Free metrics only: no Storage Lens charge.'}
            </FieldHint>
          </>
        )}
      </Group>
      <TextField
        label="Export destination bucket (optional)"
        fault={faults.exportBucket}
        placeholder="metrics-bucket"
        value={draft.exportBucket}
        onChange={(exportBucket) => change({ exportBucket })}
      />
      {draft.exportBucket.trim() && <ExportFields draft={draft} onChange={change} />}
    </SettingForm>
  );
}

/**
 * Passes the id of its heading to its children, so that a radio group inside can be labelled by
 * it. The metrics group ignores the id, as its cards have labels of their own. `useId` keeps the
 * ids of several groups apart.
 */
function Group({ title, children }: { title: string; children: (titleId: string) => ReactNode }) {
  const id = useId();
  return (
    <div className="grid gap-2">
      <h5 id={id} className="font-medium text-sm">
        {title}
      </h5>
      {children(id)}
    </div>
  );
}

/**
 * Shown while the export bucket holds more than blanks. When the bucket is cleared, these fields
 * vanish but the draft may still hold a prefix and a format; `toStorageLensSpec` leaves both out
 * without a bucket, so nothing needs resetting here.
 */
function ExportFields({
  draft,
  onChange,
}: {
  draft: StorageLensDraft;
  /**
   * Takes the changed fields alone, as the form's own `change` does.
   */
  onChange: (changed: Partial<StorageLensDraft>) => void;
}) {
  return (
    <div className="grid gap-2">
      <TextField
        label="Export prefix"
        placeholder="storage-lens/"
        value={draft.exportPrefix}
        onChange={(exportPrefix) => onChange({ exportPrefix })}
      />
      <RadioGroup
        aria-label="Export format"
        value={draft.exportFormat}
        onValueChange={(format) => onChange({ exportFormat: format as StorageLensDraft['exportFormat'] })}
        className="flex gap-6"
      >
        <RadioGroupOption value="CSV" title="CSV" />
        <RadioGroupOption value="Parquet" title="Parquet" />
      </RadioGroup>
      <FieldHint>
        The destination bucket policy must allow <code>storage-lens.s3.amazonaws.com</code> to write; Corvane
        doesn't change it.
      </FieldHint>
    </div>
  );
}
