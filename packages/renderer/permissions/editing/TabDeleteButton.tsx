import type { ReactNode } from 'react';
import { Button, ConfirmDialog } from '../../ui/index.ts';
import type { TextSetting } from './useTextSetting.ts';

interface Props {
  setting: TextSetting;
  disabled?: boolean;
  /** As in "Delete CORS". */
  label: string;
  title: string;
  confirmLabel: string;
  /** Why it was not deleted: a notice. */
  problem: ReactNode;
  /** What comes of it. */
  children: ReactNode;
}

/** Deletes a setting in a tab, after a question. */
export function TabDeleteButton({ setting, disabled, label, problem, children, ...question }: Props) {
  const { isAsking, setIsAsking, isDeleting } = setting;
  return (
    <>
      <Button
        variant="outline"
        className="text-danger"
        disabled={disabled || setting.isReadOnly || setting.isSaving}
        loading={isDeleting}
        loadingText="Deleting..."
        onClick={() => {
          setting.clearProblem();
          setIsAsking(true);
        }}
      >
        {label}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        description={children}
        pendingLabel="Deleting…"
        isPending={isDeleting}
        onConfirm={setting.remove}
        {...question}
      >
        {problem}
      </ConfirmDialog>
    </>
  );
}
