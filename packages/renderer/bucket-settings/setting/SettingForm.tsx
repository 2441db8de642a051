import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { Button, InlineNotice } from '../../ui/index.ts';
import { useFocusAfterWork } from './useFocusAfterWork.ts';
import { useOpenedForm } from './useOpenedForm.ts';

interface Props {
  title: string;
  /** Stands after the title. */
  detail?: string;
  /** The accessible name, where it says more than the title. */
  name?: string;
  /** What saves it, as in "Add Rule". */
  submitLabel: string;
  /** Takes its place until that is done. */
  savingLabel?: string;
  /** From `useSettingChange`; missing where it only adds to what is saved later. */
  saving?: { isPending: boolean; problem: string };
  /** Another change of the setting runs. */
  isHeld?: boolean;
  onSubmit: () => void;
  cancelLabel?: string;
  /** Without it, the form cannot be cancelled. */
  onCancel?: () => void;
  /** False for a form that always stands there, as long as nothing was typed. */
  isUnsaved?: boolean;
  children: ReactNode;
}

/**
 * What the user fills in for a setting. A click beside the dialog does not close it meanwhile. A field that is found
 * wrong when it is sent gets the focus, or a button with `data-way-on` that mends it.
 */
export function SettingForm({
  title,
  detail,
  name = title,
  submitLabel,
  savingLabel = 'Saving...',
  saving: { isPending, problem } = { isPending: false, problem: '' },
  isHeld = false,
  onSubmit,
  cancelLabel = 'Cancel',
  onCancel,
  isUnsaved = true,
  children,
}: Props) {
  const form = useOpenedForm(isUnsaved);
  const submitButton = useFocusAfterWork(isPending, isHeld);
  return (
    <form
      ref={form}
      noValidate
      aria-label={name}
      data-unsaved={isUnsaved || undefined}
      className="grid gap-4 rounded-md border border-line-strong p-4"
      onChange={({ currentTarget }) => currentTarget.setAttribute('data-typed', '')}
      onSubmit={(event) => {
        event.preventDefault();
        flushSync(onSubmit);
        event.currentTarget.querySelector<HTMLElement>('[aria-invalid=true], [data-way-on]')?.focus();
      }}
    >
      <h4 className="font-medium">
        {title}
        {detail && <span className="font-normal text-muted text-xs"> · {detail}</span>}
      </h4>
      {children}
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      <div className="flex gap-2">
        <Button
          ref={submitButton}
          type="submit"
          disabled={isHeld}
          loading={isPending}
          loadingText={savingLabel}
        >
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
