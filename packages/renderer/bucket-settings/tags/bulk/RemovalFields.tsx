/*
 * Collects the keys that a merge removes: a typed key moves into a list on Enter or "Add", and a
 * click on a listed key takes it out again. Both the typed text and the list live in the caller's
 * form. The keys are also compared with the tags to be added, and a warning names those that are
 * in both.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { X } from 'lucide-react';
import { useRef } from 'react';
import { Badge, Button, Field, InlineNotice, SuggestingInput } from '../../../ui/index.ts';
import { changeOf, type TagForm } from './tagChange.ts';

interface Props {
  form: TagForm;
  onChange: (changes: Partial<TagForm>) => void;
  /**
   * What is wrong with the typed key, for instance that it was never added to the list.
   */
  fault: string | undefined;
  /** The keys in use. */
  suggestions: readonly string[];
  isFixed: boolean;
}

/** The keys of the tags that a merge takes away. */
export function RemovalFields({ form, onChange, fault, suggestions, isFixed }: Props) {
  const field = useRef<HTMLInputElement>(null);
  const { typedKey, removeKeys } = form;
  // Takes the tags from the change and not from the rows, so keys are compared as they will be
  // sent: a row with "env " matches the listed "env".
  const addedAsWell = changeOf(form).tags.filter(({ key }) => removeKeys.includes(key));
  const add = () => {
    const key = typedKey.trim();
    // The list and the emptied field must go up in one call: a second call would be laid over the
    // same old form and undo the first. A key that is already listed would change nothing and
    // would repeat a React key, so it stays in the field.
    if (key && !removeKeys.includes(key)) onChange({ removeKeys: [...removeKeys, key], typedKey: '' });
    // Emptying the field disables "Add", which would otherwise leave the keyboard focus on a dead
    // button. It also lets the next key be typed right away.
    field.current!.focus();
  };
  return (
    <div className="grid gap-2">
      <Field label="Tag keys to remove" fault={fault}>
        {(attributes) => (
          <div className="flex gap-1.5">
            <SuggestingInput
              {...attributes}
              ref={field}
              placeholder="key to remove (e.g. legacy-owner)"
              value={typedKey}
              onValueChange={(typedKey) => onChange({ typedKey })}
              suggestions={suggestions}
              onKeyDown={(event) => {
                if (event.key !== 'Enter') return;
                // Enter would otherwise submit the whole form while a key is still being entered.
                event.preventDefault();
                add();
              }}
              readOnly={isFixed}
            />
            <Button variant="outline" disabled={!typedKey.trim() || isFixed} onClick={add}>
              Add
            </Button>
          </div>
        )}
      </Field>
      {removeKeys.length > 0 && (
        <ul aria-label="Tag keys to remove" className="flex flex-wrap gap-1.5">
          {removeKeys.map((key) => (
            <li key={key} className="min-w-0">
              <button
                type="button"
                title="Keep this tag"
                disabled={isFixed}
                className="max-w-full rounded-sm"
                onClick={() => {
                  onChange({ removeKeys: removeKeys.filter((other) => other !== key) });
                  // The clicked button goes away together with its key, so the focus needs a new
                  // place.
                  field.current!.focus();
                }}
              >
                <Badge variant="secondary" className="max-w-full hover:bg-line">
                  <span className="truncate">{visibleName(key)}</span>
                  <X aria-hidden />
                </Badge>
              </button>
            </li>
          ))}
        </ul>
      )}
      {addedAsWell.length > 0 && (
        <InlineNotice variant="warning">
          {addedAsWell.map(({ key }) => `“${key}”`).join(', ')} {addedAsWell.length === 1 ? 'is' : 'are'} also
          among the tags to add. No object will have {addedAsWell.length === 1 ? 'it' : 'them'} afterwards.
        </InlineNotice>
      )}
    </div>
  );
}
