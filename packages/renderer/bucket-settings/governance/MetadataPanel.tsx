/*
 * Edits the part of the form from which a metadata change is read: the mode, two header overrides
 * and the custom metadata as JSON. Each field hands on its own part as soon as it is edited, and
 * as raw text. Trimming, parsing and checking are left to readForm, whose faults come back in and
 * are shown at the field they belong to.
 */
import { ChoiceField, Field, Textarea, TextField } from '../../ui/index.ts';
import type { PanelProps } from './governanceForm.ts';

/**
 * The keys are also names of form fields and of faults, so one name finds the label, the value and
 * the fault of each input below.
 */
const overrides = { contentType: 'Content-Type override', cacheControl: 'Cache-Control override' } as const;

/** What the objects' metadata is to become. */
export function MetadataPanel({ form, faults, onChange }: PanelProps) {
  return (
    <>
      <ChoiceField
        label="Metadata behavior"
        name="Bulk metadata behavior"
        choices={{ merge: 'Merge custom metadata', replace: 'Replace custom metadata' }}
        value={form.metadataMode}
        onChange={(metadataMode) => onChange({ metadataMode })}
      />
      <div className="grid grid-cols-2 items-start gap-3">
        {(['contentType', 'cacheControl'] as const).map((name) => (
          <TextField
            key={name}
            label={overrides[name]}
            fault={faults[name]}
            value={form[name]}
            placeholder="Leave blank to preserve"
            onChange={(text) => onChange({ [name]: text })}
          />
        ))}
      </div>
      <Field label="Custom metadata JSON" fault={faults.metadata}>
        {(attributes) => (
          <Textarea
            {...attributes}
            aria-label="Bulk custom metadata JSON"
            className="max-h-60 min-h-20 font-mono text-code"
            value={form.metadata}
            onChange={({ target }) => onChange({ metadata: target.value })}
          />
        )}
      </Field>
      <p className="text-muted text-xs">
        Every rewrite uses the previewed ETag. Changed objects fail safely instead of being overwritten.
      </p>
    </>
  );
}
