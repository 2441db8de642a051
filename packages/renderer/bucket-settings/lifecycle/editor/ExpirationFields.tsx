/*
 * Draws the three groups of fields that say when a rule deletes something: current objects, old
 * versions and unfinished uploads. It keeps no state: values come from `form`, what is wrong with
 * them from `faults`, and each field reports just its own change through `onChange`. The editor
 * merges that into the whole form, so fields that are not named keep their values.
 */
import { FieldHint, Label, Switch } from '../../../ui/index.ts';
import { DateField } from './DateField.tsx';
import { FieldGroup, Sentence } from './FieldGroup.tsx';
import type { RuleFieldsProps } from './ruleFieldsProps.ts';
import { SentenceField } from './SentenceField.tsx';

/** When a rule deletes objects, their old versions, and what was never uploaded whole. */
export function ExpirationFields({ form, faults, onChange }: RuleFieldsProps) {
  // The date field depends on expireDate being there at all. Undefined leaves it out, but an empty
  // text does not, so the field stays when the user clears the day. A chosen day such as
  // 2030-01-01 reaches the form as "2030-01-01T00:00:00.000Z". No fault is passed to it. The
  // switch is no SentenceField, so its fault is drawn below it here, and aria-invalid marks the
  // switch itself.
  return (
    <>
      <FieldGroup title="Expiration">
        <Sentence>
          <SentenceField
            before="Expire after"
            after="days"
            placeholder="e.g. 365"
            fault={faults.expireDays}
            value={form.expireDays}
            onChange={(expireDays) => onChange({ expireDays })}
          />
          {form.expireDate !== undefined && (
            <DateField
              aria-label="Expire on date"
              before="or on"
              fault={undefined}
              value={form.expireDate}
              onChange={(expireDate) => onChange({ expireDate })}
            />
          )}
        </Sentence>
        <div className="grid gap-1.5">
          <Label className="font-normal">
            <Switch
              checked={form.removesMarkers}
              aria-invalid={faults.removesMarkers !== undefined}
              onCheckedChange={(removesMarkers) => onChange({ removesMarkers })}
            />
            Remove expired delete markers (versioned buckets)
          </Label>
          {faults.removesMarkers && <FieldHint variant="error">{faults.removesMarkers}</FieldHint>}
        </div>
      </FieldGroup>
      <FieldGroup title="Old-version expiration">
        <Sentence>
          <SentenceField
            before="Expire after"
            after="days,"
            placeholder="e.g. 90"
            fault={faults.versionDays}
            value={form.versionDays}
            onChange={(versionDays) => onChange({ versionDays })}
          />
          <SentenceField
            aria-label="Keep newer versions"
            before="keep"
            after="newer versions"
            placeholder="—"
            fault={faults.versionKeep}
            value={form.versionKeep}
            onChange={(versionKeep) => onChange({ versionKeep })}
          />
        </Sentence>
      </FieldGroup>
      <FieldGroup title="Incomplete multipart uploads">
        <Sentence>
          <SentenceField
            before="Abort after"
            after="days after initiation"
            placeholder="e.g. 7"
            fault={faults.abortDays}
            value={form.abortDays}
            onChange={(abortDays) => onChange({ abortDays })}
          />
        </Sentence>
        <FieldHint>Recommended for every bucket — orphaned parts accrue storage charges silently.</FieldHint>
      </FieldGroup>
    </>
  );
}
