/*
 * Lays out the last step of the builder from the state of the deployment it is given. Before a
 * deployment it shows the role choice, the preflight, the permissions, the downloads and the
 * rehearsal; these go away while one runs and once it is done, so the form cannot be changed
 * through them meanwhile. The review flows from the deployment into the panels, and their edits go
 * back through change. Progress and report stand above the summary until the deployment is done
 * and below it afterwards. The summary and the existing triggers stay visible throughout.
 */
import { otherFunctionRoleWarning } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import type { ComponentProps } from 'react';
import { Button, InlineNotice } from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';
import { LambdaPermissionsPanel } from '../panels/LambdaPermissionsPanel.tsx';
import { existingRoleName, usesExistingRole } from '../roles/roleChoice.ts';
import { ExistingTriggers } from '../triggers/ExistingTriggers.tsx';
import { LambdaSectionErrorBoundary } from '../wizard/LambdaSectionErrorBoundary.tsx';
import { DeployedFunction } from './DeployedFunction.tsx';
import { DeploymentPreflightPanel } from './DeploymentPreflightPanel.tsx';
import { DeploymentProgress } from './DeploymentProgress.tsx';
import { DeploymentReport } from './DeploymentReport.tsx';
import { ExecutionRolePicker } from './ExecutionRolePicker.tsx';
import { TemplateDownloads } from './TemplateDownloads.tsx';
import type { Deployment } from './useDeployment.ts';

/**
 * The form and its setter come from FormProps. Nothing in this step keeps a copy of them.
 */
interface Props extends FormProps {
  /** The name for a new role. */
  roleName: string;
  /**
   * Carries the review, the steps, the report and the actions, and is owned by the caller.
   */
  deployment: Deployment;
  /** What can be taken along to deploy it another way. */
  templates: ComponentProps<typeof TemplateDownloads> | undefined;
  /**
   * Typed after the prop of ExistingTriggers, to which it is passed on unchanged.
   */
  onDelete: ComponentProps<typeof ExistingTriggers>['onDelete'];
}

/** Shows what a deployment would do, how far it is, and the function once it is there. */
export function LambdaDeployStep({ form, change, roleName, deployment, templates, onDelete }: Props) {
  const { review, isDeploying, isDone, report, error } = deployment;
  // A review that failed is still given whole to the preflight panel. The parts that need its
  // findings get this value, which is undefined unless the review succeeded.
  const found = review?.success ? review : undefined;
  // The review may describe a role that was chosen before the last edit, so its finding counts
  // only while its ARN equals the one in the form. Without a review the left side is undefined,
  // which never equals a blank field's empty string.
  const other = found?.role.arn === form.existingRoleArn.trim() ? found?.role.otherFunction : undefined;
  // A report with a mode comes from a rehearsal. With no report at all this is false as well.
  const isRehearsed = report?.mode !== undefined;
  // Built once and placed at one of two spots, depending on isDone. A rehearsal's report is kept
  // out of it and appears beside the rehearsal buttons instead, so it cannot be taken for the
  // result of a real deployment.
  const course = (
    <>
      <DeploymentProgress steps={deployment.steps} isDeploying={isDeploying} />
      {report && !isRehearsed && <DeploymentReport report={report} />}
    </>
  );
  return (
    <div className="grid gap-6">
      {error && (
        <InlineNotice variant="danger" title="Deployment Failed">
          {error}
        </InlineNotice>
      )}
      {/* What happens, or has gone wrong, comes first. */}
      {!isDone && course}
      <Summary form={form} roleName={roleName} />
      {isDone && report && <DeployedFunction form={form} report={report} />}
      {isDone && course}
      {!isDone && !isDeploying && (
        <>
          <LambdaSectionErrorBoundary section="Execution role" resetKey={form.executionRoleMode}>
            <ExecutionRolePicker
              form={form}
              change={change}
              roleName={roleName}
              warning={other && otherFunctionRoleWarning(existingRoleName(form), other)}
            />
          </LambdaSectionErrorBoundary>
          <DeploymentPreflightPanel
            review={review}
            isLoading={deployment.isReviewing}
            onRefresh={() => void deployment.refresh()}
            purgesQueue={form.sqsPurgeLeftoverQueue}
            onPurgeQueue={(sqsPurgeLeftoverQueue) => change({ sqsPurgeLeftoverQueue })}
          />
          <LambdaSectionErrorBoundary section="Permissions" resetKey={review}>
            <LambdaPermissionsPanel form={form} change={change} review={found} />
          </LambdaSectionErrorBoundary>
          {templates && <TemplateDownloads {...templates} />}
          <Rehearsal onRehearse={deployment.rehearse} />
          {isRehearsed && <DeploymentReport report={report} />}
        </>
      )}
      <ExistingTriggers bucketName={form.bucketName} onDelete={onDelete} />
    </div>
  );
}

/** Shows how a deployment would be taken back. */
function Rehearsal({ onRehearse }: { onRehearse: Deployment['rehearse'] }) {
  // The flag given to onRehearse selects whether cleanup fails too: false rehearses a rollback
  // that follows a late failure, true one whose cleanup fails.
  return (
    <section className="grid gap-3 rounded-md border border-line p-4">
      <p className="text-muted text-xs">
        Local rollback rehearsal uses simulated resources and makes no AWS calls. It tests stage and cleanup
        reporting; it does not verify AWS permissions or deployment.
      </p>
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" size="sm" onClick={() => onRehearse(false)}>
          Rehearse late-stage rollback locally
        </Button>
        <Button variant="outline" size="sm" onClick={() => onRehearse(true)}>
          Rehearse cleanup failure locally
        </Button>
      </div>
    </section>
  );
}

/**
 * Reads the form and not the review, so it can be shown before any review has arrived and follows
 * each edit at once.
 */
function Summary({ form, roleName }: { form: LambdaBuilderForm; roleName: string }) {
  // All three texts are built and the trigger mode picks one. With the mode sqs and a batch size
  // of 25, the row reads SQS buffer (batch 25).
  const deliveries = {
    s3: 'S3 notification',
    sqs: `SQS buffer (batch ${form.sqsBatchSize})`,
    eventbridge: 'EventBridge rule',
  };
  // The keys serve as visible labels and as React keys, and their order here is the order on
  // screen. An existing role whose name cannot be told yet shows a prompt to choose one.
  const rows = {
    Function: form.functionName,
    Runtime: form.runtime,
    Bucket: form.bucketName,
    Region: form.region,
    Memory: `${form.memorySize} MB`,
    Timeout: `${form.timeout}s`,
    Delivery: deliveries[form.triggerMode],
    Architecture: form.architecture,
    'IAM Role': usesExistingRole(form)
      ? `${existingRoleName(form) || '(choose a role)'} (existing, unchanged)`
      : roleName,
  };
  return (
    <section className="grid gap-2">
      <h3 className="font-medium text-sm">Deployment Summary</h3>
      <dl className="grid @2xl:grid-cols-3 grid-cols-2 gap-x-6 gap-y-2 rounded-md border border-line p-4 text-sm">
        {Object.entries(rows).map(([name, value]) => (
          <div key={name}>
            <dt className="text-muted text-xs">{name}</dt>
            <dd className="wrap-anywhere select-text">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
