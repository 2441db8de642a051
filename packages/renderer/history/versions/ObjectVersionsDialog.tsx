import { History } from 'lucide-react';
import { useState } from 'react';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import { ProviderGated } from '../../connections/index.ts';
import {
  Button,
  Dialog,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogHeader,
  PageState,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import type { ComparePair } from './compareSelection.ts';
import { ObjectHistory } from './ObjectHistory.tsx';

interface Props
  extends Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'objectKey' | 'openTool'> {
  /** "compare" picks the two newest versions. */
  initialMode?: 'browse' | 'compare';
}

/** The versions and delete markers of an object, with what can be done about them. */
export function ObjectVersionsDialog({
  isOpen,
  onOpenChange,
  bucketName,
  objectKey,
  openTool,
  initialMode = 'browse',
}: Props) {
  const [compared, setCompared] = useState<ComparePair>();
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <FramedDialogContent className={compared ? 'max-w-7xl' : 'max-w-5xl'}>
        <FramedDialogHeader>
          <DialogTitle>Versions</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            <ExactName name={objectKey} />
          </DialogDescription>
        </FramedDialogHeader>
        <WithHistory bucketName={bucketName} openTool={openTool}>
          <ObjectHistory
            object={{ bucketName, key: objectKey }}
            isForComparison={initialMode === 'compare'}
            compared={compared}
            onCompare={setCompared}
            onClose={() => onOpenChange(false)}
          />
        </WithHistory>
      </FramedDialogContent>
    </Dialog>
  );
}

interface WithHistoryProps extends Pick<ToolDialogProps, 'bucketName' | 'openTool'> {
  children: React.ReactNode;
}

/** The children where the bucket keeps versions; otherwise why there are none, and what helps. */
function WithHistory({ bucketName, openTool, children }: WithHistoryProps) {
  const state = useVersionHistory(bucketName);
  if (state === 'loading') return <PageState variant="loading" title="Loading object versions" />;
  // Who may not ask for the status may still list the versions.
  if (state !== 'off') return children;
  return (
    <PageState
      variant="empty"
      icon={<History />}
      title="This bucket keeps no versions"
      description="What is overwritten or deleted is gone. Once versioning is on, each change keeps the version before it."
      action={
        <Button onClick={() => openTool('bucket-settings', { bucketName, tab: 'versioning' })}>
          Open versioning
        </Button>
      }
    />
  );
}

const gate = { capability: 'versioning', feature: 'Object versions' } as const;

/** The dialog, or why the connection's provider has no versions. */
export const GatedObjectVersionsDialog = ProviderGated(ObjectVersionsDialog, gate);

/** The dialog with its comparison open, or why the connection's provider has no versions. */
export const CompareVersionsDialog = ProviderGated(
  (props: Omit<Props, 'initialMode'>) => <ObjectVersionsDialog {...props} initialMode="compare" />,
  gate,
);
