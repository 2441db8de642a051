/*
 * Shows what a finished deployment has made and lets the user try it out. A test call goes through
 * a cost confirmation, then sends one simulated event and keeps the reply in `answer`, which the
 * notice below renders. Monitoring and the processing of existing objects work on the same target
 * as the test call.
 */
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import type { InvocationResult } from '@corvane/bridge/lambda/invocation.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useBillableOperation } from '../../cost/index.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';
import { BackfillPanel } from '../monitor/BackfillPanel.tsx';
import { LambdaMonitor } from '../monitor/LambdaMonitor.tsx';
import { newSimulation } from '../simulation/simulationState.ts';
import { LambdaSectionErrorBoundary } from '../wizard/LambdaSectionErrorBoundary.tsx';

/** The function that was deployed: to be called, watched, and given the objects from before. */
export function DeployedFunction({ form, report }: { form: LambdaBuilderForm; report: DeployResult }) {
  // The defaults are evaluated from left to right, so `functionArn` must stand before `targetArn`,
  // which falls back to it. When both are equal, the "Published" line shows the version alone;
  // when they differ, the target follows it.
  const { functionArn = '', targetArn = functionArn, roleArn, version, warnings = [] } = report;
  const confirm = useBillableOperation();
  const [isInvoking, setInvoking] = useState(false);
  // Partial, because a call that was rejected leaves just `success` and `error`.
  const [answer, setAnswer] = useState<Partial<InvocationResult>>();
  const { region, memorySize, timeout } = form;
  const invoke = async () => {
    // The estimate assumes the longest run possible: a timeout of 30 seconds counts as 30 * 1000 =
    // 30000 ms. The actual call may be shorter.
    const isAgreed = await confirm({
      operation: 'lambda-invoke',
      region,
      resource: targetArn,
      usage: { lambdaInvocations: 1, lambdaMemoryMb: memorySize, lambdaDurationMs: timeout * 1000 },
      details: ['Invokes the deployed function synchronously with one generated S3 event.'],
    });
    if (!isAgreed) return;
    // Set after consent, so declining needs no reset. While it is true, the button is disabled and
    // no second call can start from it.
    setInvoking(true);
    // Takes the previous answer away, so that it is not read as the result of the running call.
    setAnswer(undefined);
    // The simulation holds its payload as JSON text, while the request takes the parsed value.
    const payload: unknown = JSON.parse(newSimulation(form).payload);
    // A rejection becomes an answer with `success: false`, so the lines after it run in either
    // case: the error is shown and the button is freed.
    const reply = await api
      .lambdaBuilderInvoke({ functionName: targetArn, region, payload })
      .catch((error) => ({ success: false, error: messageOf(error, 'The call has failed.') }));
    setAnswer(reply);
    setInvoking(false);
  };
  // The result is compared with `undefined` and not tested for truth, because a handler may well
  // return `null`, `0` or `false`. Each becomes a non-empty text such as "null" before
  // `filter(Boolean)` drops what is missing, so it is still shown. The boundaries are keyed by
  // `functionArn`, while the panels inside them receive `targetArn`.
  return (
    <>
      <InlineNotice variant="success" title="Deployment Successful!">
        <dl className="mt-1 grid gap-1 text-xs">
          <Fact name="Function ARN" value={functionArn} />
          <Fact name="Role ARN" value={roleArn ?? ''} />
          {version && (
            <Fact
              name="Published"
              value={`version ${version}${targetArn === functionArn ? '' : ` · ${targetArn}`}`}
            />
          )}
        </dl>
        <Button variant="outline" size="sm" className="mt-3 text-ink" disabled={isInvoking} onClick={invoke}>
          {isInvoking ? 'Invoking…' : 'Invoke test event'}
        </Button>
      </InlineNotice>
      {warnings.length > 0 && (
        <InlineNotice variant="warning">
          {warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
        </InlineNotice>
      )}
      {answer && (
        <InlineNotice
          variant={answer.success ? 'success' : 'danger'}
          title={answer.success ? `Invocation succeeded (${answer.statusCode ?? 200})` : 'Invocation failed'}
        >
          {answer.error && <p>{answer.error}</p>}
          <pre className="wrap-anywhere mt-1 max-h-60 overflow-y-auto whitespace-pre-wrap font-mono text-xs">
            {[answer.result !== undefined && JSON.stringify(answer.result, null, 2), answer.logs]
              .filter(Boolean)
              .join('\n\n')}
          </pre>
        </InlineNotice>
      )}
      <LambdaSectionErrorBoundary section="Monitor" resetKey={functionArn}>
        <LambdaMonitor functionArn={targetArn} />
      </LambdaSectionErrorBoundary>
      <LambdaSectionErrorBoundary section="Process existing objects" resetKey={functionArn}>
        <BackfillPanel
          functionArn={targetArn}
          bucketName={form.bucketName}
          defaultPrefix={form.prefix}
          defaultSuffix={form.suffix}
          memorySize={memorySize}
          timeoutSeconds={timeout}
        />
      </LambdaSectionErrorBoundary>
    </>
  );
}

/**
 * Label and value run on in one line, and the value can be selected for copying.
 */
function Fact({ name, value }: { name: string; value: string }) {
  return (
    <div>
      <dt className="inline font-medium">{name}: </dt>
      <dd className="wrap-anywhere inline select-text font-mono">{value}</dd>
    </div>
  );
}
