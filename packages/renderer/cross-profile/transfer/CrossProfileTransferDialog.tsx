import { useRef, useState } from 'react';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
} from '../../ui/index.ts';
import { NewTransfer } from './NewTransfer.tsx';
import { TransferCenter } from './TransferCenter.tsx';
import type { TransferForm } from './transferForm.ts';
import { useHasActiveJob, useTransferNews } from './useTransferJobs.ts';

export const crossProfileTransferTabs = ['create', 'jobs'] as const;
type CrossProfileTransferTab = (typeof crossProfileTransferTabs)[number];

interface CrossProfileTransferDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  sourceBucket?: string;
  sourcePrefix?: string;
  /** Chosen objects: just these are transferred. */
  initialKeys?: readonly string[];
  /** How many more were chosen, but are hidden by the filter. */
  hiddenCount?: number | undefined;
  initialOperation?: TransferForm['operation'];
  initialTab?: CrossProfileTransferTab | undefined;
}

/** Copies, moves and migrates between two buckets that saved profiles reach. Mounted anew for each opening. */
export function CrossProfileTransferDialog({
  open,
  onOpenChange,
  sourceBucket = '',
  sourcePrefix = '',
  initialKeys = [],
  hiddenCount,
  initialOperation = 'copy',
  initialTab = 'create',
}: CrossProfileTransferDialogProps) {
  const [tab, setTab] = useState<string>(initialTab);
  const [presets] = useState({
    operation: initialOperation,
    bucket: sourceBucket,
    prefix: sourcePrefix,
    keys: initialKeys,
  });
  const content = useRef<HTMLDivElement>(null);
  useTransferNews();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <FramedDialogContent
        ref={content}
        className="dialog-tall max-w-3xl"
        // A click beside it would lose what is being filled in.
        onInteractOutside={(event) => {
          if (content.current?.querySelector('[data-unsaved]')) event.preventDefault();
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>Bucket and cross-profile transfer</DialogTitle>
          {/* A low window has no room for more than the transfer itself. */}
          <DialogDescription className="[@media(height<700px)]:sr-only">
            Copy, move, or migrate S3 data between buckets in one saved profile or across independently
            authenticated AWS accounts.
          </DialogDescription>
        </FramedDialogHeader>
        <Tabs value={tab} onValueChange={setTab} className="flex min-h-0 flex-1 flex-col">
          <TabsList className="mx-5 mt-4">
            <TabsTrigger value="create">New transfer</TabsTrigger>
            <TabsTrigger value="jobs">
              Transfer Center
              <ActiveMark />
            </TabsTrigger>
          </TabsList>
          <TabsContent forceMount value="create" className={panel}>
            <NewTransfer presets={presets} hiddenCount={hiddenCount} onQueued={() => setTab('jobs')} />
          </TabsContent>
          <TabsContent value="jobs" className={panel}>
            <TransferCenter />
          </TabsContent>
        </Tabs>
      </FramedDialogContent>
    </Dialog>
  );
}

const panel = 'flex min-h-0 flex-1 flex-col -outline-offset-2';

function ActiveMark() {
  if (!useHasActiveJob()) return null;
  return <span role="img" aria-label="Transfers are running" className="size-1.5 rounded-full bg-accent" />;
}
