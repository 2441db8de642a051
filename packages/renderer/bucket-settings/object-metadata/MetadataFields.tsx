/*
 * Draws one text input for each entry of `headerNames` and hands the pairs to `PairFields`. It
 * keeps no form state: what is typed goes up through `onChange` as a new form, and comes back
 * through `form` and `faults` on the next render. So a parent that ignores `onChange` leaves the
 * inputs as they were.
 */
import { useId } from 'react';
import { FieldHint, Input, Label } from '../../ui/index.ts';
import { PairFields } from '../PairFields.tsx';
import { contentHeaders, type faultsOf, headerNames, type MetadataForm } from './metadataForm.ts';

interface Props {
  form: MetadataForm;
  /**
   * By header name and by row position, so it has to be worked out from the same `form`, or a
   * fault would show at the wrong row.
   */
  faults: ReturnType<typeof faultsOf>;
  /**
   * Gets the whole form, not a part: an edited header brings the present pairs along, and edited
   * pairs bring the present headers.
   */
  onChange: (form: MetadataForm) => void;
  /** Nothing can be changed now. */
  isFixed: boolean;
}

/** The headers and the pairs of an object, as the user types them. */
export function MetadataFields({ form: { headers, pairs }, faults, onChange, isFixed }: Props) {
  // Goes before the header name in each input's id, so that a second copy of these fields on the
  // page would not share ids with the first.
  const id = useId();
  return (
    <>
      <section className="grid gap-2">
        <h3 className="font-medium">System Metadata</h3>
        {headerNames.map((name) => {
          const { label, placeholder } = contentHeaders[name];
          const fault = faults.headers[name];
          return (
            <div key={name} className="grid grid-cols-[10rem_1fr] items-center gap-x-2 gap-y-1">
              <Label htmlFor={`${id}-${name}`} className="font-normal text-muted">
                {label}
              </Label>
              <Input
                id={`${id}-${name}`}
                value={headers[name]}
                placeholder={isFixed ? '' : placeholder}
                readOnly={isFixed}
                spellCheck={false}
                autoComplete="off"
                aria-invalid={fault !== undefined}
                onChange={({ target }) => onChange({ headers: { ...headers, [name]: target.value }, pairs })}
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
      <section className="grid gap-2">
        <PairFields
          title="Custom Metadata (x-amz-meta-*)"
          nothing={<p className="text-muted">No custom metadata.</p>}
          name="Custom metadata"
          rows={pairs}
          faults={faults.pairs}
          onChange={(pairs) => onChange({ headers, pairs })}
          isFixed={isFixed}
        />
      </section>
    </>
  );
}
