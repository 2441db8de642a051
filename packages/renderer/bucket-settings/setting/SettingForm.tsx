import type { ReactNode } from 'react';
import { Button, InlineNotice } from '../../ui/index.ts';
import { useFormFocus } from './useFormFocus.ts';

interface Props {
  title: string;
  /** What saves it, as in "Add Rule". */
  submitLabel: string;
  /** From `useSettingChange`. */
  saving: { isPending: boolean; problem: string };
  onSubmit: () => void;
  cancelLabel?: string;
  /** It cannot be cancelled without it. */
  onCancel?: () => void;
  /** False for a form that always stands there, as long as nothing was typed. */
  isUnsaved?: boolean;
  children: ReactNode;
}

/** What the user fills in for a setting. A click beside the dialog does not close it meanwhile. */
export function SettingForm({
  title,
  submitLabel,
  saving: { isPending, problem },
  onSubmit,
  cancelLabel = 'Cancel',
  onCancel,
  isUnsaved = true,
  children,
}: Props) {
  const form = useFormFocus(isUnsaved);
  return (
    <form
      ref={form}
      noValidate
      aria-label={title}
      data-unsaved={isUnsaved || undefined}
      className="grid gap-4 rounded-md border border-line-strong p-4"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <h4 className="font-medium">{title}</h4>
      {children}
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      <div className="flex gap-2">
        <Button type="submit" loading={isPending} loadingText="Saving...">
          {submitLabel}
        </Button>
        {onCancel && (
          <Button variant="outline" disabled={isPending} onClick={onCancel}>
            {cancelLabel}
          </Button>
        )}
      </div>
    </form>
  );
}
