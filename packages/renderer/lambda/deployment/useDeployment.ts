/*
 * Takes a deployment from review to report. Each change of the request leads, after a pause, to a
 * preflight whose answer carries a token; deploy() goes ahead only with an unspent token for the
 * very request on screen, and only after the user has agreed to the cost. Progress then goes both
 * to this hook's state and to the store shared by bucket, so the deployment can be followed after
 * its builder has closed. A failure brings on a new review, while a success stops reviewing until
 * reset() or forget() clears it.
 */
import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useBillableOperation } from '../../cost/index.ts';
import { useIsSeen } from '../../hooks/useIsSeen.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { UNTIL_CLOSED, useToast } from '../../ui/index.ts';
import {
  applyDeployProgress,
  type DeploymentState,
  lambdaDeploymentInitialState,
} from '../form/deploymentState.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { recursionBlocksDeploy } from '../roles/roleChoice.ts';
import { describeDeploy } from './describeDeploy.ts';
import { useBucketDeployment } from './leftDeployments.ts';

/** What a deployment would do, or why that cannot be told. */
export type ReviewAnswer =
  ({ success: true } & DeploymentReview & { preflightToken: string }) | { success: false; error: string };

interface Options {
  /** While it is not shown, nothing is reviewed. */
  isShown: boolean;
  request: DeployParams;
  /** What is wrong with the request, as far as the window knows. */
  fault: string | undefined;
}

/** Reviews what a deployment would do as often as it changes, and deploys what was reviewed. */
export function useDeployment({ isShown, request, fault }: Options) {
  const confirm = useBillableOperation();
  const queries = useQueryClient();
  const { push } = useToast();
  const [state, setState] = useState(lambdaDeploymentInitialState);
  const [reviewed, setReviewed] = useState<{ request?: DeployParams; answer: ReviewAnswer }>();
  const [isReviewing, setReviewing] = useState(false);
  /** Of the review by which was deployed last: it counts for one deployment, whatever came of that. */
  const [spentToken, setSpentToken] = useState<string>();
  // A ref, because two calls may come before the next render, and isReviewing would still be false
  // for the second.
  const running = useRef(false);
  const { known, note } = useBucketDeployment(request.bucketName);
  const isSeen = useIsSeen(isShown);
  // A report that has a mode does not count as done, so reviews go on after it.
  const isDone = state.report?.success === true && state.report.mode === undefined;
  // One that goes on from an earlier builder stands in the way until it ends.
  const isBusy = known?.isDeploying === true;
  // Requests may be new objects on each render, so their text is compared. isBusy is part of it:
  // when an earlier deployment ends, the review is made anew.
  const asked = JSON.stringify([request, fault, isBusy]);

  const { latest } = useSteady({ latest: () => ({ request, fault, isBusy }) });
  const { review } = useSteady({
    /** One after another: a review takes away the token of the one before. */
    async review() {
      // The caller need not wait or try again: the loop below notices for itself that something
      // else is asked for by now.
      if (running.current) return;
      running.current = true;
      setReviewing(true);
      for (let isOld = true; isOld; ) {
        const now = latest();
        const answer: ReviewAnswer = now.fault
          ? { success: false, error: now.fault }
          : await api.lambdaBuilderPreflight(now.request).catch((error) => ({
              success: false as const,
              error: messageOf(error, 'The review has failed.'),
            }));
        // If the bucket is changed from "a" to "b" while "a" is reviewed, the two texts differ,
        // the answer for "a" is dropped and the loop asks for "b".
        isOld = JSON.stringify(latest()) !== JSON.stringify(now);
        if (!isOld) setReviewed({ request: now.request, answer: answer as ReviewAnswer });
      }
      running.current = false;
      setReviewing(false);
    },
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is reviewed anew as soon as anything else is asked for
  useEffect(() => {
    if (!isShown || state.isDeploying || isDone) return;
    // Each change clears the timer of the one before, so fast typing costs one review, 400 ms
    // after the last key.
    const timer = setTimeout(() => void review(), 400);
    return () => clearTimeout(timer);
  }, [asked, isShown, state.isDeploying, isDone, review]);

  const answer = reviewed?.answer;
  // Between a change and its review the old answer is still there to be shown, but it no longer
  // allows a deployment. Before the first review the request is undefined, which equals no
  // request.
  const isCurrent = JSON.stringify(reviewed?.request) === JSON.stringify(request);
  const mayDeploy =
    isCurrent &&
    !isReviewing &&
    answer?.success === true &&
    answer.preflightToken !== spentToken &&
    answer.blockers.length === 0 &&
    !recursionBlocksDeploy(answer, request.acknowledgeRecursionRisk === true);

  const deploy = async () => {
    if (!mayDeploy || !answer?.success) return;
    const { functionName, bucketName, region } = request;
    const resource = `lambda://${functionName} + s3://${bucketName}`;
    const details = describeDeploy(request, answer);
    // request and answer are those of the render in which deploy() was called. What is changed
    // while the question is open does not slip into what was agreed to.
    if (!(await confirm({ operation: 'lambda-deploy', region, resource, details }))) return;

    const deployId = `deploy-${crypto.randomUUID()}`;
    let now: DeploymentState = { ...lambdaDeploymentInitialState(), isDeploying: true };
    // The next progress builds on the local variable, as the state seen from here is that of an
    // old render. note() keeps the bucket it was made for, even if the form names another one
    // meanwhile.
    const tell = (next: DeploymentState) => {
      now = next;
      setState(next);
      note({ functionName, ...next });
    };
    tell(now);
    // Listens before the workflow starts, so as not to miss its first steps. The id keeps out the
    // progress of other deployments.
    const stop = api.onLambdaBuilderDeployProgress((progress) => {
      if (progress.deployId === deployId) tell(applyDeployProgress(now, progress));
    });
    const { preflightToken } = answer;
    // Spent before the outcome is known: after a failure, too, only a new review can allow another
    // attempt.
    setSpentToken(preflightToken);
    // A rejected call becomes a failed reply, so that the steps below still run. Otherwise the
    // bucket would be noted as deploying for good.
    const reply = await api
      .lambdaBuilderDeployWorkflow({ ...request, deployId, preflightToken })
      .catch((error) => ({ success: false as const, error: messageOf(error, '') }));
    const report: DeployResult = { progress: [], ...reply };
    stop();
    const error = report.success ? undefined : failureOf(report);
    tell({ ...now, isDeploying: false, report, ...(error && { error }) });
    // A failure nobody has seen stays in the store, for the builder to find when it is opened
    // again.
    if (!error || isSeen.current) note();
    // Also after a failure, since part of the work may have been done and may still be there.
    for (const key of ['lambdaBuilderFunctions', 'eventNotifications', 'bucketTriggers'])
      void queries.invalidateQueries({ queryKey: [key] });
    if (!error) {
      push({ variant: 'success', title: 'Deployed', message: outcomes[request.triggerMode ?? 's3'] });
      return;
    }
    const message = report.rollbackFailures
      ? `${functionName}: not all that was made could be taken back. The deployment report names what is left.`
      : `${functionName}: ${error}`;
    push({
      variant: 'error',
      title: 'Deployment Failed',
      message,
      ...(!isSeen.current && { duration: UNTIL_CLOSED }),
    });
  };

  // Asks for no consent, spends no token and notes nothing for the bucket: only the report is
  // shown.
  const rehearse = async (simulateRollbackFailure: boolean) => {
    const report = await api.lambdaBuilderRehearseDeployment({ ...request, simulateRollbackFailure });
    if ('progress' in report) setState({ ...lambdaDeploymentInitialState(), report });
    else push({ variant: 'error', title: 'The rehearsal has failed', message: report.error });
  };

  /** Forgets the last deployment, for another one to begin. */
  const reset = () => {
    // The old answer goes, too, so nothing can be deployed before a new review has come in.
    setState(lambdaDeploymentInitialState());
    setReviewed(undefined);
  };
  /** Lets a function that was deleted be deployed again. */
  const forget = (functionName: string) => {
    if (isDone && functionPlaceOf(state.report?.functionArn ?? '').name === functionName) reset();
  };
  return {
    ...state,
    isDone,
    review: answer,
    isReviewing,
    refresh: review,
    mayDeploy,
    deploy,
    rehearse,
    reset,
    forget,
  };
}

export type Deployment = ReturnType<typeof useDeployment>;

const outcomes = {
  s3: 'Lambda function deployed and S3 trigger configured',
  sqs: 'Lambda function deployed behind an SQS queue',
  eventbridge: 'Lambda function deployed behind an EventBridge rule',
};

/**
 * "Access denied" with the failures "Role stays." and "Queue stays" becomes "Access denied.
 * Rollback warning: Role stays; Queue stays." Without failures, the end of the text depends on
 * whether the rollback was completed.
 */
function failureOf(report: DeployResult): string {
  const { error = 'Deployment failed', rollbackFailures = [], rollbackStatus } = report;
  const reason = asSentence(error);
  if (rollbackFailures.length > 0) {
    const failures = rollbackFailures.map((failure) => failure.replace(/\.$/, ''));
    return `${reason} Rollback warning: ${asSentence(failures.join('; '))}`;
  }
  return rollbackStatus === 'completed'
    ? `${reason} Registered rollback actions completed; verify AWS state.`
    : `${reason} Review the deployment report before retrying.`;
}

/**
 * Puts a full stop where there is none: "Denied" and "Denied." both become "Denied."
 */
const asSentence = (text: string) => text.replace(/\.?$/, '.');
