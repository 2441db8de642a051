import { Columns2 } from 'lucide-react';
import { Dialog, DialogDescription, DialogTitle, ToolDialogContent, ToolDialogHeader } from '../ui/index.ts';
import { TwoPaneBrowser } from './TwoPaneBrowser.tsx';
import { useWork } from './useWork.ts';

interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the left pane begins with. */
  bucketName?: string;
}

/** Two places side by side: compare them, and bring one to the other. Mount it anew for each opening. */
export function TwoPaneCompareDialog({ open, onOpenChange, bucketName = '' }: Props) {
  const work = useWork();
  return (
    <Dialog open={open} onOpenChange={(next) => !work.isWorking && onOpenChange(next)}>
      <ToolDialogContent className="dialog-tall max-w-7xl [--tall-height:60rem]" hideClose={work.isWorking}>
        <ToolDialogHeader>
          <DialogTitle>
            <Columns2 aria-hidden />
            Two-Pane Compare & Sync
          </DialogTitle>
          {/* A low window has no room for more than the panes themselves. */}
          <DialogDescription className="[@media(height<700px)]:sr-only">
            Browse local and S3 folders side by side, review differences, then update or mirror safely
          </DialogDescription>
        </ToolDialogHeader>
        <TwoPaneBrowser bucketName={bucketName} work={work} />
      </ToolDialogContent>
    </Dialog>
  );
}
