/*
 * Opens the dialog for a bucket's triggers and switches between the list and one view of a chosen
 * trigger. The list reports a view name and a trigger, both go into one state, and going back
 * clears it. Connections other than AWS get an explanation instead.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { NeedsAws, useIsAws } from '../../connections/index.ts';
import { DialogBody, WorkDialog } from '../../ui/index.ts';
import { confirmDiscardHandler, type ToolDialogProps } from '../../window/index.ts';
import { DeleteTriggerView } from './DeleteTriggerView.tsx';
import { FunctionCodeView } from './FunctionCodeView.tsx';
import { TriggerConfigEditor } from './TriggerConfigEditor.tsx';
import { TriggerListView } from './TriggerListView.tsx';

/** Shows everything that a bucket's events start, and changes the triggers of functions. */
export function LambdaTriggersDialog({ isOpen, onOpenChange, bucketName }: ToolDialogProps) {
  const isAws = useIsAws();
  // Ignores the value that the dialog passes and reports false after the user agrees. Until the
  // parent changes `isOpen`, the dialog stays open.
  const close = async () => {
    if (await confirmDiscardHandler()) onOpenChange(false);
  };
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={close}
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

/**
 * The keys are the names that TriggerListView passes to `onShow`, so a new view needs an entry in
 * both places. The views share the props `bucketName`, `trigger` and `onBack`.
 */
const views = { code: FunctionCodeView, edit: TriggerConfigEditor, delete: DeleteTriggerView };

/** The list, or what is done with one of its triggers. */
function Views({ bucketName }: { bucketName: string }) {
  // Undefined stands for the list. Type and trigger are set together, so there is no view without
  // its trigger.
  const [view, setView] = useState<{ type: keyof typeof views; trigger: DirectTrigger }>();
  if (!view) {
    return <TriggerListView bucketName={bucketName} onShow={(type, trigger) => setView({ type, trigger })} />;
  }
  // The capital letter matters: JSX takes a lowercase name for an HTML tag.
  const View = views[view.type];
  return <View bucketName={bucketName} trigger={view.trigger} onBack={() => setView(undefined)} />;
}
