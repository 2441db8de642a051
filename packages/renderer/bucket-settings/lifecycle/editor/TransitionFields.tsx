/*
 * Draws two lists of rows, one for the current versions of objects and one for their old versions.
 * Values come down from `form`, and a change goes up through a row's `change` to the list's
 * `onChange`, which hands on the whole new list under its name in the form. The texts under the
 * fields are looked up in `faults` by list, row and field, so these keys have to match those that
 * `findRuleFaults` sets.
 */
import { DateField } from './DateField.tsx';
import { FieldGroup } from './FieldGroup.tsx';
import { RowList } from './RowList.tsx';
import type { RuleFieldsProps } from './ruleFieldsProps.ts';
import { SentenceField } from './SentenceField.tsx';
import { TargetClassSelect } from './TargetClassSelect.tsx';

/** When a rule moves objects, and their old versions, to other storage classes. */
export function TransitionFields({ form, faults, onChange }: RuleFieldsProps) {
  // Rows count from 0 in the fault keys but from 1 in the spoken names: `transitions.0.days`
  // belongs to "Transition 1 after days". A current-version row shows its date field unless `date`
  // is undefined, so an empty date still shows a date field, where its fault can stand. Added rows
  // have no `date` and therefore ask for days. An old version's row has no date at all, and its
  // `keep` may stay empty.
  return (
    <>
      <FieldGroup title="Current-version transitions">
        <RowList
          name="transition"
          rows={form.transitions}
          added={{ storageClass: 'STANDARD_IA', days: '30' }}
          onChange={(transitions) => onChange({ transitions })}
        >
          {({ storageClass, days, date }, index, change) => (
            <>
              <TargetClassSelect
                name={`Transition ${index + 1} storage class`}
                value={storageClass}
                onChange={(storageClass) => change({ storageClass })}
              />
              {date === undefined ? (
                <SentenceField
                  aria-label={`Transition ${index + 1} after days`}
                  before="after"
                  after="days"
                  fault={faults[`transitions.${index}.days`]}
                  value={days}
                  onChange={(days) => change({ days })}
                />
              ) : (
                <DateField
                  aria-label={`Transition ${index + 1} on date`}
                  before="on"
                  fault={faults[`transitions.${index}.date`]}
                  value={date}
                  onChange={(date) => change({ date })}
                />
              )}
            </>
          )}
        </RowList>
      </FieldGroup>
      <FieldGroup title="Old-version transitions">
        <RowList
          name="old-version transition"
          rows={form.versionTransitions}
          added={{ storageClass: 'STANDARD_IA', days: '30', keep: '' }}
          onChange={(versionTransitions) => onChange({ versionTransitions })}
        >
          {({ storageClass, days, keep }, index, change) => (
            <>
              <TargetClassSelect
                name={`Old-version transition ${index + 1} storage class`}
                value={storageClass}
                onChange={(storageClass) => change({ storageClass })}
              />
              <SentenceField
                aria-label={`Old-version transition ${index + 1} after days`}
                before="after"
                after="days,"
                fault={faults[`versionTransitions.${index}.days`]}
                value={days}
                onChange={(days) => change({ days })}
              />
              <SentenceField
                aria-label={`Old-version transition ${index + 1} keep newer`}
                before="keep"
                after="newer"
                placeholder="—"
                fault={faults[`versionTransitions.${index}.keep`]}
                value={keep}
                onChange={(keep) => change({ keep })}
              />
            </>
          )}
        </RowList>
      </FieldGroup>
    </>
  );
}
