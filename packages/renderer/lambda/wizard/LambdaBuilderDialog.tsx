/*
 * Leads the user through configuring, coding, simulating and deploying a function for a bucket.
 * The outer dialog waits until the connection is known to be AWS and the bucket's Region has been
 * read, and then hands over to the builder proper. There, one hook owns the form, code and current
 * step, a second owns the deployment and a third the deletions. The form and code are turned into
 * a deploy request, and an existing function can be loaded back into the same state. Closing and
 * loading both ask first about unsaved code.
 */
import type { RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { SquareFunction } from 'lucide-react';
import { useEffect, useMemo } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { NeedsAws, useIsAws } from '../../connections/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Button,
  Dialog,
  DialogDescription,
  DialogTitle,
  focusSurface,
  InlineNotice,
  ObstacleButton,
  PageState,
  ToolDialogBody,
  ToolDialogContent,
  ToolDialogFooter,
  ToolDialogHeader,
  useToast,
} from '../../ui/index.ts';
import { confirmDiscardHandler, unsavedHandlerStore } from '../../window/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { DeletionNotice } from '../deletion/DeletionNotice.tsx';
import { useFunctionDeletion } from '../deletion/useFunctionDeletion.ts';
import { buildDeployRequest } from '../deployment/buildDeployRequest.ts';
import { LambdaDeployStep } from '../deployment/LambdaDeployStep.tsx';
import { LeftDeployment } from '../deployment/LeftDeployment.tsx';
import { useDeployment } from '../deployment/useDeployment.ts';
import { lambdaBuilderStepLabels } from '../form/optionTables.ts';
import { RunningBackfills } from '../monitor/RunningBackfills.tsx';
import { loadFunction } from '../redeploy/loadedFunction.ts';
import { existingRoleError } from '../roles/roleChoice.ts';
import { SimulationPanel } from '../simulation/SimulationPanel.tsx';
import { ConfigureStep } from '../steps/ConfigureStep.tsx';
import { LambdaCodeStep } from '../steps/LambdaCodeStep.tsx';
import { TriggerEventsStep } from '../steps/TriggerEventsStep.tsx';
import { ExistingFunctions } from './ExistingFunctions.tsx';
import { LambdaSectionErrorBoundary } from './LambdaSectionErrorBoundary.tsx';
import { StepIndicator } from './StepIndicator.tsx';
import { type HandlerTemplate, useLambdaBuilder } from './useLambdaBuilder.ts';

/**
 * The owner holds the open state. The dialog only asks to be closed through onOpenChange, and asks
 * nothing if the user chooses to keep unsaved code.
 */
export interface LambdaBuilderProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  template?: HandlerTemplate;
}

/** Builds a function for a bucket's events, and tries it before anything is deployed. */
export function LambdaBuilderDialog(props: LambdaBuilderProps) {
  const isAws = useIsAws();
  // The read is enabled on AWS alone, so elsewhere no Region is asked for and the notice below is
  // shown instead.
  const reading = useBucketRegion(props.bucketName, { enabled: isAws });
  // A first read that failed leaves no Region to pass on, so both it and a pending one stay in the
  // small dialog. A retry that succeeds moves on to the builder by itself.
  if (isAws && !reading.isPending && !reading.isLoadingError) {
    return <Builder {...props} region={reading.data.region} />;
  }
  return (
    <Dialog open={props.open} onOpenChange={props.onOpenChange}>
      <ToolDialogContent className="max-w-dialog">
        <Header bucketName={props.bucketName} />
        <ToolDialogBody>
          {!isAws ? (
            <NeedsAws
              feature="Lambda Builder"
              description="Only AWS runs functions for the events of a bucket."
            />
          ) : reading.isLoadingError ? (
            <PageState
              variant="error"
              title="The bucket's Region could not be read"
              description={messageOf(reading.error, 'Unknown error')}
              action={<Button onClick={() => void reading.refetch()}>Try again</Button>}
            />
          ) : (
            <PageState variant="loading" title="Finding the bucket's Region…" />
          )}
        </ToolDialogBody>
      </ToolDialogContent>
    </Dialog>
  );
}

function Header({ bucketName }: { bucketName: string }) {
  return (
    <ToolDialogHeader>
      <DialogTitle>
        <SquareFunction aria-hidden />
        Lambda Builder
      </DialogTitle>
      <DialogDescription>
        Create a Lambda function for <code className="wrap-anywhere">{bucketName}</code>
      </DialogDescription>
    </ToolDialogHeader>
  );
}

/**
 * Mounted only once the Region is known, so its hooks can take it as a plain string and need no
 * case for a missing one.
 */
function Builder({
  open,
  onOpenChange,
  bucketName,
  region,
  template,
}: LambdaBuilderProps & { region: string }) {
  const { push } = useToast();
  const refusal = useReadOnlyRefusal();
  const builder = useLambdaBuilder({ bucketName, region, template });
  const { step, form, change, generated, editedCode } = builder;
  const { hasUnsavedCode, roleName, origin, deployedPackage } = builder;
  // The user's edit comes before the generated code, and the empty string stands in until there is
  // either. With ?? an editor that was emptied on purpose stays empty and does not fall back to
  // the generated code.
  const code = editedCode ?? generated?.handlerCode ?? '';
  // The request keeps its identity until one of these inputs changes, so a render for another
  // reason does not hand useDeployment a new object.
  const request = useMemo(
    () => buildDeployRequest(form, { code, roleName, origin }),
    [form, code, roleName, origin],
  );
  // The request is passed at every step, but isShown is true only while the dialog is open at the
  // deploy step. The fault carries a problem with the chosen role along with it.
  const deployment = useDeployment({
    isShown: open && step === 'deploy',
    request,
    fault: existingRoleError(form),
  });
  const { isDeploying } = deployment;
  const { remove, deletion, dismiss } = useFunctionDeletion(bucketName, deployment.forget);
  // The cleanup runs before each new run and on unmounting, so the shared flag does not outlive
  // this builder. Closing the dialog clears it as well, even though the code is still held.
  useEffect(() => {
    // What was closed stays mounted until another tool is opened.
    unsavedHandlerStore.setState({ isUnsaved: open && hasUnsavedCode });
    return () => unsavedHandlerStore.setState({ isUnsaved: false });
  }, [open, hasUnsavedCode]);
  // The dialog's own close request and the footer button both come through here, so neither can
  // skip the question about unsaved code.
  const close = async () => {
    if (await confirmDiscardHandler()) onOpenChange(false);
  };
  // Asked again after an await, when a plain closure would still answer with the open and
  // isDeploying of the render in which loading began.
  const { mayLoad } = useSteady({ mayLoad: () => open && !isDeploying });
  const load = async (plan: RedeployPlan) => {
    // Checked on both sides of the question, because the dialog may be closed or a deployment
    // started while the user is deciding. The first check also spares them a question that would
    // lead nowhere.
    if (!mayLoad() || !(await confirmDiscardHandler()) || !mayLoad()) return;
    // The plan is converted before anything is reset. Should that throw, the present work is
    // untouched and the card that asked shows the error.
    const loaded = loadFunction(plan, { bucketName, region });
    deployment.reset();
    builder.load(loaded);
    const { functionName } = loaded.form;
    // Undefined when no package came with the function. A count of 0 is falsy too and gives the
    // same plain message, so "0 files" is never shown.
    const files = loaded.origin.package?.files.length;
    push({
      variant: 'success',
      title: 'Ready to redeploy',
      message: files
        ? `${functionName}'s deployed package (${formatCount(files)} files) will be redeployed as-is. Review the preflight, then deploy.`
        : `Review the preflight for ${functionName}, then deploy.`,
    });
  };
  const saveDraft = () => {
    try {
      // A draft that cannot be stored is reported by throwing, so the success toast has to come
      // after this call.
      builder.saveDraft();
      push({ variant: 'success', title: 'Draft Saved', message: 'Lambda project saved on this device.' });
    } catch (error) {
      console.warn('[LambdaBuilder] A draft could not be saved:', error);
      push({
        variant: 'error',
        title: 'The draft could not be saved',
        message: 'This device has no room for it beside your other drafts.',
      });
    }
  };
  // The body's key joins the step, isDeploying and isDone, so a change in any of them mounts it
  // anew, scrolled to its top. State kept inside a step is lost then, and whatever must last
  // belongs in the builder or the deployment. ExistingFunctions stands outside that body and keeps
  // its list and folding from step to step. In the footer, a read-only refusal leaves the deploy
  // button without its disabled flag, so that the obstacle can give the reason.
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && void close()}>
      <ToolDialogContent
        className="dialog-tall max-w-7xl [--tall-height:90dvh]"
        onOpenAutoFocus={focusSurface}
      >
        <Header bucketName={bucketName} />
        <StepIndicator step={step} isLocked={isDeploying} onChoose={builder.goToStep} />
        {deletion && (
          <div className="max-h-1/3 shrink-0 overflow-y-auto border-line border-b px-5 py-3">
            <DeletionNotice deletion={deletion} onDismiss={dismiss} />
          </div>
        )}
        {step !== 'deploy' && <RunningBackfills bucketName={bucketName} />}
        <div className="relative flex min-h-0 flex-1 overflow-clip">
          {/* What is new begins at its top. */}
          <ToolDialogBody key={`${step}-${isDeploying}-${deployment.isDone}`} className="@container">
            {!isDeploying && <LeftDeployment bucketName={bucketName} />}
            <LambdaSectionErrorBoundary section={`The ${lambdaBuilderStepLabels[step]} step`} resetKey={step}>
              {step === 'configure' && (
                <ConfigureStep form={form} change={change} validationError={builder.validationError} />
              )}
              {step === 'events' && <TriggerEventsStep form={form} change={change} />}
              {builder.generationFault && (
                <InlineNotice variant="danger" title="Failed to generate Lambda code">
                  {builder.generationFault}
                </InlineNotice>
              )}
              {step === 'code' && generated && (
                <LambdaCodeStep
                  form={form}
                  change={change}
                  generated={generated}
                  editedCode={editedCode}
                  onEdit={builder.edit}
                  deployedPackage={deployedPackage}
                  tab={builder.codeTab}
                  onTabChange={builder.showCodeTab}
                />
              )}
              {step === 'deploy' && (
                <LambdaDeployStep
                  form={form}
                  change={change}
                  roleName={roleName}
                  deployment={deployment}
                  onDelete={remove}
                  templates={generated && { generated, handlerCode: deployedPackage ? undefined : code }}
                />
              )}
              {step === 'simulate' && generated && (
                <SimulationPanel
                  form={form}
                  code={editedCode ?? generated.handlerCode}
                  simulation={builder.simulation}
                  onChange={builder.simulate}
                />
              )}
            </LambdaSectionErrorBoundary>
          </ToolDialogBody>
          <ExistingFunctions
            bucketName={bucketName}
            region={region}
            isDeploying={isDeploying}
            onLoad={load}
            onDelete={remove}
          />
        </div>
        <ToolDialogFooter className="items-center">
          <Button variant="ghost" disabled={step === 'configure' || isDeploying} onClick={builder.goBack}>
            ← Back
          </Button>
          <span role="status" className="mr-auto truncate text-muted text-xs">
            {builder.status}
          </span>
          <Button
            variant="outline"
            // A draft has no room for a whole package, and would bring back one file of it.
            disabled={isDeploying || builder.deployedPackage !== undefined}
            onClick={saveDraft}
          >
            Save Draft
          </Button>
          <Button variant="ghost" disabled={isDeploying} onClick={close}>
            {deployment.isDone ? 'Close' : 'Cancel'}
          </Button>
          {step !== 'deploy' ? (
            <Button onClick={builder.goOn}>Next →</Button>
          ) : (
            !isDeploying &&
            !deployment.isDone && (
              <ObstacleButton
                obstacle={refusal?.title}
                disabled={!refusal && !deployment.mayDeploy}
                onClick={deployment.deploy}
              >
                Deploy to AWS
              </ObstacleButton>
            )
          )}
        </ToolDialogFooter>
      </ToolDialogContent>
    </Dialog>
  );
}
