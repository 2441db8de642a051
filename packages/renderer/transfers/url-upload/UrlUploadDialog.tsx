import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useSingleFlight } from '../../requests/index.ts';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
} from '../../ui/index.ts';
import { UrlUploadForm } from './UrlUploadForm.tsx';

interface UrlUploadDialogProps {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  /** The prefix of the folder that the file goes into; empty for the bucket's root. */
  currentPath: string;
  /** An upload that has begun before, and goes on once its link is given again. */
  begun?: { url: string; fileName: string };
}

/** Uploads a file of the web. What is typed into it may be secret, and is gone when it closes. */
export function UrlUploadDialog({
  isOpen,
  onOpenChange,
  bucketName,
  currentPath,
  begun,
}: UrlUploadDialogProps) {
  const { run, isPending } = useSingleFlight((submit: () => Promise<void>) => submit());
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent hideClose={isPending}>
        <FramedDialogHeader>
          <DialogTitle>Upload from URL</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-30 overflow-y-auto">
            Downloads the source into a private recovery spool, then uploads it to{' '}
            <ExactCode>{bucketName}</ExactCode> at <ExactCode>{`/${currentPath}`}</ExactCode>. Interrupted
            transfers can resume; the spool is removed after success or cancellation.
          </DialogDescription>
        </FramedDialogHeader>
        <UrlUploadForm
          bucketName={bucketName}
          currentPath={currentPath}
          begun={begun}
          run={run}
          isPending={isPending}
          onClose={() => onOpenChange(false)}
        />
      </FramedDialogContent>
    </Dialog>
  );
}

function ExactCode({ children }: { children: string }) {
  return <code className="whitespace-pre-wrap font-mono text-code text-ink">{visibleName(children)}</code>;
}
