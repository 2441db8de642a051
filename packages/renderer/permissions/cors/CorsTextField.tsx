/*
 * Shows CORS rules in a code editor that is loaded on demand, with the fault and the hint below
 * it. The skeleton has the height of the editor, so the page does not jump when that arrives.
 */
import { Suspense, useId } from 'react';
import { FieldHint, LazyCodeEditor, Skeleton } from '../../ui/index.ts';

interface Props {
  label: string;
  text: string;
  /** Missing where the text is only shown. */
  onChange?: (text: string) => void;
  fault?: string | undefined;
  hint?: string | undefined;
}

/** Shows CORS rules as a text, with what is to be said of it. */
export function CorsTextField({ label, text, onChange, fault, hint }: Props) {
  // Ties the editor to its fault and hint for screen readers. The box with this id is rendered
  // even without content and merely hidden by `empty:hidden`, so the reference has a target.
  const id = useId();
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <Suspense fallback={<Skeleton className="h-72" />}>
        <LazyCodeEditor
          aria-label={label}
          aria-describedby={id}
          aria-invalid={fault !== undefined}
          value={text}
          {...(onChange ? { onChange } : { readOnly: true })}
          placeholder={
            '[{"AllowedHeaders":["*"],"AllowedMethods":["GET"],"AllowedOrigins":["*"],"ExposeHeaders":[]}]'
          }
          language="json"
          isForCode
          className="h-72 overflow-hidden rounded-md border border-line-strong"
        />
      </Suspense>
      <div id={id} className="grid gap-1 empty:hidden">
        {fault && <FieldHint variant="error">{fault}</FieldHint>}
        {hint && <FieldHint>{hint}</FieldHint>}
      </div>
    </div>
  );
}
