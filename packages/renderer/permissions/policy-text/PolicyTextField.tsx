import { Suspense, useId } from 'react';
import { FieldHint, LazyPolicyCodeEditor, mergeClassNames, Skeleton } from '../../ui/index.ts';
import { PolicyTextBar } from './PolicyTextBar.tsx';

interface Props {
  label: string;
  text: string;
  /** Without it, the text can only be read. */
  onChange?: (text: string) => void;
  /** What is wrong with the text. */
  fault?: string | undefined;
  /** Takes the height that it is given in a column, in place of growing with its text. */
  fills?: boolean;
}

/** The text of a policy, with what can be done with it above and what is wrong with it below. */
export function PolicyTextField({ label, text, onChange, fault, fills = false }: Props) {
  const id = useId();
  return (
    <div className={mergeClassNames('flex min-w-0 flex-col gap-1.5', fills && 'min-h-0 flex-1')}>
      <div className="flex flex-wrap items-center justify-between gap-x-2">
        <span className="font-medium">{label}</span>
        <PolicyTextBar {...{ text, onChange }} />
      </div>
      <Suspense fallback={<Loading />}>
        <LazyPolicyCodeEditor
          aria-label={label}
          aria-describedby={id}
          aria-invalid={fault !== undefined}
          value={text}
          {...(onChange ? { onChange } : { readOnly: true })}
          placeholder='{"Version": "2012-10-17", "Statement": [...]}'
          {...(!fills && { maxHeight: '26rem' })}
          className={mergeClassNames(
            'overflow-hidden rounded-md border border-line-strong',
            fills ? 'min-h-0 flex-1' : onChange && '[&_.cm-editor]:min-h-48',
            fault && 'border-danger',
          )}
        />
      </Suspense>
      <div id={id} className="empty:hidden">
        {fault && <FieldHint variant="error">{fault}</FieldHint>}
      </div>
    </div>
  );
}

function Loading() {
  return (
    <div role="status">
      <span className="sr-only">Loading editor…</span>
      <Skeleton className="h-48" />
    </div>
  );
}
