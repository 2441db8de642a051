import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../ui/index.ts';

/** Something that the user is asked before it is done. */
export interface UploadQuestion {
  title: string;
  message: string;
  stayLabel: string;
  confirmLabel: string;
  isDestructive: boolean;
  /** The question stays until this is done. */
  confirm: () => Promise<void>;
}

interface Props {
  question: UploadQuestion;
  isOpen: boolean;
  isPending: boolean;
  onClose: () => void;
  onConfirm: () => void;
}

/**
 * Asks it. While the answer is carried out, the dialog cannot be left. It is not one of the window's questions in a row
 * (`askToConfirm`), as the answer may have to ask one of those, which would wait for this one to end.
 */
export function UploadQuestionDialog({ question, isOpen, isPending, onClose, onConfirm }: Props) {
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => !open && !isPending && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{question.title}</AlertDialogTitle>
          <AlertDialogDescription className="wrap-anywhere whitespace-pre-line">
            {question.message}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isPending}>{question.stayLabel}</AlertDialogCancel>
          <AlertDialogAction
            variant={question.isDestructive ? 'destructive' : 'default'}
            loading={isPending}
            {...(question.isDestructive && { loadingText: 'Cancelling...' })}
            onClick={(event) => {
              event.preventDefault();
              onConfirm();
            }}
          >
            {question.confirmLabel}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
