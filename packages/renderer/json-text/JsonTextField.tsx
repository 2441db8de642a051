import { Braces } from 'lucide-react';
import { type ReactNode, Suspense, useId } from 'react';
import { Button, FieldHint, LazyPolicyCodeEditor, mergeClassNames, Skeleton } from '../ui/index.ts';
import { CopySettingButton } from './CopySettingButton.tsx';
import { isJson, prettyJson } from './prettyJson.ts';

export interface JsonTextFieldProps {
  label: string;
  text: string;
  /** Without it, the text can only be read. */
  onChange?: ((text: string) => void) | undefined;
  /** What is wrong with the text. */
  fault?: string | undefined;
  /** What there is to know in any case. */
  hint?: ReactNode;
  /** What it is, as in "policy". */
  what: string;
  placeholder: string;
  /** Takes the height that is left in a column, in place of growing with its text. */
  fills?: boolean | undefined;
  /** False where a `JsonTextHeader` stands elsewhere. */
  hasHeader?: boolean;
}

interface HeaderProps extends Pick<JsonTextFieldProps, 'label' | 'text' | 'onChange' | 'what'> {
  /** What else can be done with the text. */
  children?: ReactNode;
}

/** Names the text, and offers what can be done with it: the end of a row. */
export function JsonTextHeader({ label, text, onChange, what, children }: HeaderProps) {
  return (
    <div className="flex flex-1 flex-wrap items-center justify-between gap-x-1 @max-2xs:gap-x-0">
      <span className="font-medium">{label}</span>
      <div className="flex items-center gap-1 @max-2xs:gap-0">
        {children}
        {onChange && (
          <Button
            variant="ghost"
            size="sm"
            disabled={!isJson(text)}
            onClick={() => onChange(prettyJson(text))}
          >
            <Braces aria-hidden className="@max-2xs:hidden" />
            <span>
              Format<span className="@max-2xs:sr-only"> JSON</span>
            </span>
          </Button>
        )}
        <CopySettingButton what={what} text={text} />
      </div>
    </div>
  );
}

/** A setting as JSON, with what can be done with its text above and what is wrong with it below. */
export function JsonTextField({
  label,
  text,
  onChange,
  fault,
  hint,
  what,
  placeholder,
  fills = false,
  hasHeader = true,
}: JsonTextFieldProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('@container flex min-w-0 flex-col gap-1.5', fills && 'flex-[1_1_0px]')}>
      {hasHeader && (
        <div className="flex">
          <JsonTextHeader {...{ label, text, onChange, what }} />
        </div>
      )}
      <Suspense fallback={<Loading />}>
        <LazyPolicyCodeEditor
          aria-label={label}
          aria-describedby={id}
          aria-invalid={fault !== undefined}
          value={text}
          {...(onChange ? { onChange } : { readOnly: true })}
          placeholder={placeholder}
          // What stands around it in a dialog stays in sight, so also what is wrong with the text.
          {...(!fills && { maxHeight: 'clamp(8rem, 100dvh - 30rem, 26rem)' })}
          className={mergeClassNames(
            'overflow-hidden rounded-md border border-line-strong',
            fills ? 'min-h-32 flex-[1_1_0px]' : onChange && '[&_.cm-editor]:min-h-32',
            fault && 'border-danger',
          )}
        />
      </Suspense>
      <div id={id} className="grid gap-1 empty:hidden">
        {fault && <FieldHint variant="error">{fault}</FieldHint>}
        {hint && <FieldHint>{hint}</FieldHint>}
      </div>
    </div>
  );
}

function Loading() {
  return (
    <div role="status">
      <span className="sr-only">Loading editor…</span>
      <Skeleton className="h-32" />
    </div>
  );
}
