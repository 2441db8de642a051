import { Plus, X } from 'lucide-react';
import { useId } from 'react';
import { Button, FieldHint, IconButton, Input, Label } from '../../ui/index.ts';
import { contentHeaders, type faultsOf, headerNames, type MetadataForm, type Pair } from './metadataForm.ts';

interface Props {
  form: MetadataForm;
  faults: ReturnType<typeof faultsOf>;
  onChange: (form: MetadataForm) => void;
  isReadOnly: boolean;
  isDisabled: boolean;
}

/** The headers and the pairs of an object, as the user types them. */
export function MetadataFields({ form, faults, onChange, isReadOnly, isDisabled }: Props) {
  const id = useId();
  const { headers, pairs } = form;
  const setPairs = (next: Pair[]) => onChange({ ...form, pairs: next });
  const state = { readOnly: isReadOnly, spellCheck: false, autoComplete: 'off' };
  return (
    <fieldset disabled={isDisabled} className="contents">
      <section aria-labelledby={`${id}-headers`} className="grid gap-2">
        <h3 id={`${id}-headers`} className="font-medium">
          System Metadata
        </h3>
        {headerNames.map((name) => {
          const { label, placeholder } = contentHeaders[name];
          const fault = faults.headers[name];
          return (
            <div key={name} className="grid grid-cols-[10rem_1fr] items-center gap-x-2 gap-y-1">
              <Label htmlFor={`${id}-${name}`} className="font-normal text-muted">
                {label}
              </Label>
              <Input
                {...state}
                id={`${id}-${name}`}
                value={headers[name]}
                placeholder={isReadOnly ? '' : placeholder}
                aria-invalid={fault !== undefined}
                onChange={({ target }) =>
                  onChange({ ...form, headers: { ...headers, [name]: target.value } })
                }
              />
              {fault && (
                <FieldHint variant="error" className="col-start-2">
                  {fault}
                </FieldHint>
              )}
            </div>
          );
        })}
      </section>
      <section aria-labelledby={`${id}-pairs`} className="grid gap-2">
        <div className="flex min-h-compact items-center justify-between">
          <h3 id={`${id}-pairs`} className="font-medium">
            Custom Metadata (x-amz-meta-*)
          </h3>
          {!isReadOnly && (
            <Button variant="outline" size="sm" onClick={() => setPairs([...pairs, { key: '', value: '' }])}>
              <Plus />
              Add
            </Button>
          )}
        </div>
        {pairs.length === 0 && <p className="text-muted">No custom metadata.</p>}
        {pairs.map((pair, index) => {
          const name = `Custom metadata ${index + 1}`;
          const fault = faults.pairs[index];
          const field = (part: keyof Pair, placeholder: string, className?: string) => (
            <Input
              {...state}
              className={className}
              value={pair[part]}
              placeholder={placeholder}
              aria-label={`${name} ${part}`}
              aria-invalid={part === 'key' && fault !== undefined}
              // A row that was added is there to be typed in.
              autoFocus={part === 'key' && !pair.key && !pair.value}
              onChange={({ target }) => setPairs(pairs.with(index, { ...pair, [part]: target.value }))}
            />
          );
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is nothing but its place, and its fields are drawn anew
            <div key={index} className="grid gap-1">
              <div className="flex items-center gap-2">
                {field('key', 'Key', 'w-40 shrink-0')}
                {field('value', 'Value')}
                {!isReadOnly && (
                  <IconButton
                    label={`Remove custom metadata ${index + 1}`}
                    className="text-muted"
                    onClick={() => setPairs(pairs.toSpliced(index, 1))}
                  >
                    <X aria-hidden />
                  </IconButton>
                )}
              </div>
              {fault && <FieldHint variant="error">{fault}</FieldHint>}
            </div>
          );
        })}
      </section>
    </fieldset>
  );
}
