/*
 * Draws the fields that narrow a rule to some objects: by prefix, by tags and by size. Values and
 * faults come from the form above, and each change goes back as the one part that differs. Sizes
 * stay as typed text, which is read as a number here only for the hint.
 */
import { Plus } from 'lucide-react';
import { useRef } from 'react';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { Button, TextField } from '../../../ui/index.ts';
import { PairRows } from '../../PairRows.tsx';
import { FieldGroup } from './FieldGroup.tsx';
import type { RuleFieldsProps } from './ruleFieldsProps.ts';
import { countOf } from './ruleForm.ts';

/** Which objects a rule is for. */
export function FilterFields({ form, faults, onChange }: RuleFieldsProps) {
  const { prefix, tags } = form;
  // When the last tag goes, its row goes with the button that had the focus. This button remains,
  // so it takes the focus.
  const addButton = useRef<HTMLButtonElement>(null);
  // Faults of tags are kept by place, as in "tags.0" for the first, so they are mapped in the
  // order of the rows.
  return (
    <FieldGroup title="Filter">
      <TextField
        label="Prefix"
        placeholder="logs/"
        value={prefix}
        onChange={(prefix) => onChange({ prefix })}
      />
      <fieldset className="grid justify-items-start gap-1.5">
        <legend className="mb-1.5 font-medium">Tags</legend>
        {tags.length > 0 && (
          <div className="w-full">
            <PairRows
              name="Tag"
              rows={tags}
              faults={tags.map((_, index) => faults[`tags.${index}`])}
              onChange={(tags) => onChange({ tags })}
              onEmptied={() => addButton.current?.focus()}
              isFixed={false}
            />
          </div>
        )}
        <Button
          ref={addButton}
          variant="outline"
          size="sm"
          onClick={() => onChange({ tags: [...tags, { key: '', value: '' }] })}
        >
          <Plus aria-hidden />
          Add Tag
        </Button>
      </fieldset>
      <div className="grid grid-cols-2 items-start gap-3">
        {(['minSize', 'maxSize'] as const).map((name) => (
          <TextField
            key={name}
            label={name === 'minSize' ? 'Min size (bytes)' : 'Max size (bytes)'}
            fault={faults[name]}
            hint={sizeHint(form[name])}
            inputMode="numeric"
            placeholder="—"
            className="tabular-nums"
            value={form[name]}
            onChange={(text) => onChange({ [name]: text })}
          />
        ))}
      </div>
    </FieldGroup>
  );
}

/** What a long number of bytes comes to. */
function sizeHint(text: string): string {
  // Text that countOf finds no number in counts as 0 and gets no hint. Nor does 1000, being below
  // 1024, while 1048576 is shown as a formatted size.
  const bytes = countOf(text) ?? 0;
  return bytes >= 1024 ? formatObjectSize(bytes) : '';
}
