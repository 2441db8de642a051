import type { ReactNode } from 'react';
import { Button, InlineNotice } from '../../ui/index.ts';

interface Props {
  title: string;
  /** What saves it, as in "Add Rule". */
  submitLabel: string;
  /** From `useSettingChange`. */
  saving: { isPending: boolean; problem: string };
  /** It cannot be saved yet, as another change of the same setting runs. */
  isHeld?: boolean;
  onSubmit: () => void;
  cancelLabel?: string;
  /** It cannot be cancelled without it. */
  onCancel?: () => void;
  children: ReactNode;
}

/** What the user fills in for a setting. A click beside the dialog does not close it meanwhile. */
export function SettingForm({
  title,
  submitLabel,
  saving: { isPending, problem },
  isHeld = false,
  onSubmit,
  cancelLabel = 'Cancel',
  onCancel,
  children,
}: Props) {
  return (
    <form
      ref={bringIntoView}
      aria-label={title}
      data-unsaved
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
        <Button type="submit" disabled={isHeld} loading={isPending} loadingText="Saving...">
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

/** It may open below a long list. */
function bringIntoView(form: HTMLElement | null): void {
  form?.scrollIntoView({ block: 'nearest' });
}
