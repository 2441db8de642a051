/*
 * Shows the function behind one trigger in three tabs: code, settings, and monitoring with
 * backfill. The state of the details reading picks the branch: a notice for a function that is
 * gone, a loading state, a failure, or the tabs. The code draft lives here, above the tabs, and
 * whether it differs from the original is published to a shared store while this view is mounted.
 * Going back from the tabs asks for confirmation first.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { useEffect, useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { ReadFailure } from '../../bucket-settings/index.ts';
import { PageState, Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/index.ts';
import { confirmDiscardHandler, unsavedHandlerStore } from '../../window/index.ts';
import { BackfillPanel } from '../monitor/BackfillPanel.tsx';
import { LambdaMonitor } from '../monitor/LambdaMonitor.tsx';
import { LambdaSectionErrorBoundary } from '../wizard/LambdaSectionErrorBoundary.tsx';
import { lambdaNameFromArn } from './arnNames.ts';
import { FunctionCode } from './FunctionCode.tsx';
import { FunctionSettingsForm } from './FunctionSettingsForm.tsx';
import { MissingFunction } from './MissingFunction.tsx';
import { TriggerView } from './TriggerView.tsx';
import type { EditedCode } from './useFunctionCode.ts';
import { useFunctionDetails } from './useFunctionDetails.ts';

interface Props {
  bucketName: string;
  trigger: DirectTrigger;
  onBack: () => void;
}

/** The function that a trigger calls: its code, its settings and what it does. */
export function FunctionCodeView({ bucketName, trigger, onBack }: Props) {
  const { functionArn, prefix, suffix } = trigger;
  const details = useFunctionDetails(functionArn);
  // FunctionCode reads and replaces this draft but keeps no copy, so `isUnsaved` can be worked out
  // here.
  const [edited, setEdited] = useState<EditedCode>();
  // Opening the editor does not count as a change. Typing a letter makes this true, and deleting
  // it again makes it false, because the texts themselves are compared.
  const isUnsaved = edited !== undefined && edited.code !== edited.original;
  // The store outlives this component. Without the reset in the cleanup, the flag would stay true
  // after the view is gone. When `isUnsaved` changes, the cleanup sets false first and the new
  // effect then sets the current value.
  useEffect(() => {
    unsavedHandlerStore.setState({ isUnsaved });
    return () => unsavedHandlerStore.setState({ isUnsaved: false });
  }, [isUnsaved]);
  // Goes back after the user agrees; otherwise the view and its draft stay.
  const leave = async () => {
    if (await confirmDiscardHandler()) onBack();
  };
  // Tested before the other states, so a failure with this code leads to MissingFunction, where
  // the trigger can be removed. Failures with other codes go on to the branches below.
  const isMissing =
    details.error instanceof RequestFailure && details.error.code === 'ResourceNotFoundException';
  if (isMissing) return <MissingFunction bucketName={bucketName} trigger={trigger} onBack={onBack} />;
  // The tabs need `details.data`, so they come last, after the pending and failed states.
  // `isUnsaved || undefined` makes React leave the attribute out instead of writing "false". The
  // filter of the trigger gives the backfill its starting prefix and suffix.
  return (
    <TriggerView title={lambdaNameFromArn(functionArn)} onBack={leave}>
      {details.isPending ? (
        <PageState variant="loading" title="Reading the function…" />
      ) : details.isLoadingError ? (
        <ReadFailure what="the function" permission="lambda:GetFunction" reading={details} />
      ) : (
        <Tabs defaultValue="code" data-unsaved={isUnsaved || undefined}>
          <TabsList aria-label="Function">
            <TabsTrigger value="code">Code</TabsTrigger>
            <TabsTrigger value="settings">Settings</TabsTrigger>
            <TabsTrigger value="monitor">Monitor</TabsTrigger>
          </TabsList>
          <TabsContent value="code">
            <FunctionCode
              functionArn={functionArn}
              configuration={details.data.configuration}
              edited={edited}
              onEdit={setEdited}
            />
          </TabsContent>
          <TabsContent value="settings">
            <LambdaSectionErrorBoundary section="Function settings" resetKey={functionArn}>
              <FunctionSettingsForm functionArn={functionArn} />
            </LambdaSectionErrorBoundary>
          </TabsContent>
          <TabsContent value="monitor" className="grid gap-6">
            <LambdaSectionErrorBoundary section="Monitor" resetKey={functionArn}>
              <LambdaMonitor functionArn={functionArn} />
            </LambdaSectionErrorBoundary>
            <LambdaSectionErrorBoundary section="Backfill" resetKey={functionArn}>
              <BackfillPanel
                functionArn={functionArn}
                bucketName={bucketName}
                defaultPrefix={prefix}
                defaultSuffix={suffix}
                memorySize={details.data.configuration.memorySize}
                timeoutSeconds={details.data.configuration.timeout}
              />
            </LambdaSectionErrorBoundary>
          </TabsContent>
        </Tabs>
      )}
    </TriggerView>
  );
}
