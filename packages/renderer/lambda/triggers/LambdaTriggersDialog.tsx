import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, NeedsAws } from '../../connections/index.ts';
import { DialogBody, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { DeleteTriggerView } from './DeleteTriggerView.tsx';
import { TriggerListView } from './TriggerListView.tsx';

/** Shows everything that a bucket's events start, and changes the triggers of functions. */
export function LambdaTriggersDialog({ isOpen, onOpenChange, bucketName }: ToolDialogProps) {
  const isAws = useStore(credentialsStore, ({ endpointUrl }) => !endpointUrl);
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      title={`Lambda Triggers — ${visibleName(bucketName)}`}
      description="Everything that runs when objects in this bucket change"
    >
      <DialogBody>
        {isAws ? (
          <Views bucketName={bucketName} />
        ) : (
          <NeedsAws
            feature="The list of triggers"
            description="Only AWS runs functions for the events of a bucket."
          />
        )}
      </DialogBody>
    </WorkDialog>
  );
}

/** The list, or what is done with one of its triggers. */
function Views({ bucketName }: { bucketName: string }) {
  const [deleted, setDeleted] = useState<DirectTrigger>();
  const showList = () => setDeleted(undefined);
  if (deleted) return <DeleteTriggerView bucketName={bucketName} trigger={deleted} onBack={showList} />;
  return <TriggerListView bucketName={bucketName} onDelete={setDeleted} />;
}
