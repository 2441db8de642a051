/*
 * Frames the two comparisons in one dialog with a tab for each. The dialog holds no state of its
 * own: whether it is open is the caller's, and each panel keeps its own input and result. The
 * object named by the caller goes to the object panel, while the bucket panel starts without one.
 */
import { GitCompareArrows } from 'lucide-react';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  ToolDialogBody,
  ToolDialogContent,
  ToolDialogHeader,
} from '../../ui/index.ts';
import { BucketDiffPanel } from './bucket-diff/BucketDiffPanel.tsx';
import { ObjectDiffPanel } from './object-diff/ObjectDiffPanel.tsx';

interface Props {
  open: boolean;
  /**
   * Passed on to the dialog as it is; the caller has to set open in answer, or the dialog stays as
   * it was.
   */
  onOpenChange: (open: boolean) => void;
  /** What the left side begins with. */
  bucketName?: string | undefined;
  objectKey?: string | undefined;
  /**
   * Read once, when the tabs are mounted. A later change doesn't switch the tab.
   */
  initialTab?: 'object-diff' | 'bucket-diff' | undefined;
}

/** Compares two objects line by line, or what lies in two buckets. Mount it anew for each opening. */
export function S3DiffToolDialog({ open, onOpenChange, initialTab = 'object-diff', ...object }: Props) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {/* The result takes half the window's height. */}
      <ToolDialogContent className="dialog-tall max-w-7xl [--tall-height:calc(50dvh+20.5rem)]">
        <ToolDialogHeader>
          <DialogTitle>
            <GitCompareArrows aria-hidden />
            S3 Diff Tool
          </DialogTitle>
          <DialogDescription className="[@media(height<700px)]:sr-only">
            Compare S3 objects or buckets side by side
          </DialogDescription>
        </ToolDialogHeader>
        <ToolDialogBody className="flex flex-col">
          <Tabs defaultValue={initialTab} className="flex min-h-0 flex-1 flex-col">
            <TabsList aria-label="What to compare">
              <TabsTrigger value="object-diff">Object Diff</TabsTrigger>
              <TabsTrigger value="bucket-diff">Bucket Diff</TabsTrigger>
            </TabsList>
            <TabsContent value="object-diff" className={panel}>
              <ObjectDiffPanel {...object} />
            </TabsContent>
            <TabsContent value="bucket-diff" className={panel}>
              <BucketDiffPanel />
            </TabsContent>
          </Tabs>
        </ToolDialogBody>
      </ToolDialogContent>
    </Dialog>
  );
}

/**
 * Without min-h-0 a panel could not get smaller than its content, and the lists in it would push
 * past the dialog instead of scrolling.
 */
const panel = 'flex min-h-0 flex-1 flex-col gap-4';
