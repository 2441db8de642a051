import { type ComponentProps, useId } from 'react';
import { FieldHint, Input, mergeClassNames } from '../../../ui/index.ts';

interface Props extends Omit<ComponentProps<typeof Input>, 'onChange'> {
  /** The words before it. They are its name, unless `aria-label` says more. */
  before: string;
  /** The words after it, such as its unit. */
  after?: string;
  fault: string | undefined;
  value: string;
  onChange: (value: string) => void;
}

/** A field within a `Sentence`, for a whole number if no `type` says otherwise. What is wrong with it stands below. */
export function SentenceField({ before, after, fault, onChange, className, ...rest }: Props) {
  const id = useId();
  return (
    <>
      <label htmlFor={id}>{before}</label>
      <Input
        id={id}
        inputMode="numeric"
        autoComplete="off"
        aria-invalid={fault !== undefined}
        aria-describedby={fault && `${id}fault`}
        className={mergeClassNames('w-20 tabular-nums', className)}
        onChange={({ target }) => onChange(target.value)}
        {...rest}
      />
      {after && <span>{after}</span>}
      {fault && (
        <FieldHint id={`${id}fault`} variant="error" className="order-last w-full">
          {fault}
        </FieldHint>
      )}
    </>
  );
}
