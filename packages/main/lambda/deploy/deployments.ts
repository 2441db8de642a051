/*
 * Ties a deploy to the review that the user has seen. `review` reads the state at AWS and stores
 * an approval under a random token; `deploy` accepts the token only from the same page and
 * sign-in, with the same settings and in time. `#run` then compares the state at AWS with the
 * reviewed one twice, before packaging and before the first change. Running deploys are kept by
 * the base class, whose signal tells them to end.
 */
import { randomUUID } from 'node:crypto';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { type DeployStep, deploymentRequests } from '@corvane/bridge/lambda/deployment.ts';
import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import type { Page } from '@corvane/shell';
import { type BackgroundOwner, isSameOwner, type RunningWork, SignInRuns } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { deployClients } from './deployClients.ts';
import { readDeploymentReview } from './review/readDeploymentReview.ts';
import { reviewDigest, reviewParams } from './review/reviewDigest.ts';
import type { ReviewOptions } from './review/reviewState.ts';
import { runDeployWorkflow } from './runDeployWorkflow.ts';
import { validateDeployParams } from './validateDeployParams.ts';

const alreadyRunning =
  'A deployment for this bucket is already running. Refresh preflight after it finishes.';

/** How long a review holds, in milliseconds. */
const approvalTime = 5 * 60_000;

/** What the user has seen, and what may be deployed for that reason. */
interface PreflightApproval {
  /**
   * Compared by identity, so a token is of no use to another page.
   */
  sender: Page;
  owner: Owner;
  /**
   * A digest of the settings, enough to tell whether `deploy` was sent the same ones.
   */
  params: string;
  /**
   * The digest of what the review read at AWS, which both later reads have to match.
   */
  snapshot: string;
  expires: number;
  /**
   * Handed to the workflow as the role to use again; undefined where the review found no ARN.
   */
  roleArn: string | undefined;
}

type DeployRequest = DeployParams & { preflightToken: string; deployId?: string | undefined };

/** Where a function is deployed to. */
type Deployment = Pick<DeployParams, 'region' | 'bucketName'>;

/**
 * Reviews and deploys. Only what was reviewed is made, once, and as long as nothing has changed since. Whoever signs out, goes to
 * another account or closes the program has a running deploy taken back.
 */
export class Deployments extends SignInRuns<Deployment> implements BackgroundOwner {
  readonly name = 'deployments of functions';
  readonly requests = { deploy: deploymentRequests.lambdaBuilderDeployWorkflow };
  /** AWS may need as long until a function can be changed back. */
  readonly longestSuspend = 5 * 60_000;
  readonly #services: LambdaServices;
  /**
   * By token. Entries leave when they are used, or during a later review once they have expired or
   * the same page asks again.
   */
  readonly #approvals = new Map<string, PreflightApproval>();

  constructor(services: LambdaServices) {
    super(services.identity);
    this.#services = services;
  }

  async review(params: DeployParams, sender: Page): Promise<DeploymentReview & { preflightToken: string }> {
    const owner = this.#requireOwner();
    // The resolved package serves the validation alone. The approval is made from the settings as
    // they were sent, and `#run` resolves the package again.
    const resolved = this.#services.stash.withResolvedRedeployPackage(params);
    // The code may still be missing while the user looks at the rest.
    const faults = validateDeployParams({ ...resolved, code: resolved.code || 'to come' });
    if (faults.length > 0) throw codedError('InvalidParameter', faults.join(' '));
    const clients = await deployClients(this.#services, params.region);
    const review = await this.#read(params, clients);
    // Reading takes a while, and an approval must not join one account's state to another's
    // sign-in.
    if (!this.#isSignedIn(owner)) throw new Error('AWS session changed during review. Refresh preflight.');

    const now = Date.now();
    for (const [token, approval] of this.#approvals) {
      // A page holds one approval at a time: its new review makes the older token worthless, even
      // if that had time left.
      if (approval.expires < now || approval.sender === sender) this.#approvals.delete(token);
    }
    const preflightToken = randomUUID();
    this.#approvals.set(preflightToken, {
      sender,
      owner,
      params: reviewDigest(reviewParams(params)),
      snapshot: review.snapshotDigest,
      expires: now + approvalTime,
      roleArn: review.role.arn,
    });
    // A running deploy takes the place of the other blockers. A token is given all the same, as
    // `deploy` checks again for itself.
    const blockers = this.#isDeploying(params) ? [alreadyRunning] : review.blockers;
    return { ...review, blockers, preflightToken };
  }

  async deploy(
    request: DeployRequest,
    sender: Page,
    onStep: (step: DeployStep) => void,
  ): Promise<DeployResult> {
    this.#requireOwner();
    const params = reviewParams(request);
    const approval = this.#approvals.get(request.preflightToken);
    // An approval still holds in its last millisecond: one given at 0 works at 300,000 and is
    // refused at 300,001.
    const holds =
      approval &&
      approval.sender === sender &&
      approval.expires >= Date.now() &&
      this.#isSignedIn(approval.owner) &&
      approval.params === reviewDigest(params);
    if (!holds) {
      return refuse('Deployment review expired or changed. Refresh preflight and confirm the new plan.');
    }
    // This refusal comes before the approval is spent, so the token survives it.
    if (this.#isDeploying(params)) return refuse(alreadyRunning);
    // Nothing is awaited between looking the approval up and deleting it, so two requests with one
    // token cannot both get through. It stays spent even if the deploy then fails.
    this.#approvals.delete(request.preflightToken);
    return await this.begin({ region: params.region, bucketName: params.bucketName }, async (signal) => {
      try {
        // The `await` keeps a rejection inside this `try`, where it becomes a refusal with its
        // message.
        return await this.#run(params, approval, { signal, onStep });
      } catch (error) {
        return refuse(messageOf(error));
      }
    });
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'What a deployment has made so far is taken back first, which can take a few minutes.';
    return { phrase: 'deployments of functions', rank: 6, outcome, ifLeft: outcome };
  }

  async #run(
    params: DeployParams,
    { owner, snapshot, roleArn }: PreflightApproval,
    { signal, onStep }: { signal: AbortSignal; onStep: (step: DeployStep) => void },
  ): Promise<DeployResult> {
    // The clients belong to whoever is signed in now; `readAgain` makes sure that this is still
    // the owner from the review.
    const clients = await deployClients(this.#services, params.region);
    /** Reads all again, and fails where anything is not as it was reviewed. */
    const readAgain = async (since: string) => {
      signal.throwIfAborted();
      // The first review leaves `checkRolePermissions` at its default. The snapshot digest
      // therefore must not depend on this option, or no deploy would get past the comparison.
      const review = await this.#read(params, clients, { checkRolePermissions: false });
      // Asked again because the deploy may have been told to end during the read.
      signal.throwIfAborted();
      if (this.#isSignedIn(owner) && review.snapshotDigest === snapshot) return review;
      throw new Error(`AWS resources or session changed ${since}. Refresh preflight before deployment.`);
    };
    // The state can be unchanged and still be blocked, since a review with blockers gets a token
    // too.
    const { blockers } = await readAgain('after review');
    if (blockers.length > 0) {
      return refuse(`The reviewed role or notification conflicts block deployment. ${blockers.join(' ')}`);
    }
    return await runDeployWorkflow(this.#services.stash.withResolvedRedeployPackage(params), clients, {
      reuseRoleArn: roleArn,
      pythonPath: this.#services.pythonPath,
      signal,
      onStep,
      // Packaging takes time in which AWS may change. Only the failure matters here; the review
      // itself is dropped.
      beforeMutation: async () => void (await readAgain('while packaging')),
      renewClients: clients.renew,
    });
  }

  async #read(
    params: DeployParams,
    clients: Awaited<ReturnType<typeof deployClients>>,
    options?: ReviewOptions,
  ): Promise<DeploymentReview> {
    const { bucketName, region } = params;
    // This is part of every read, so it holds for the review and for both checks of a deploy. A
    // bucket in `eu-west-1` with a function meant for `us-east-1` is refused before anything else
    // is read.
    const place = await this.#services.clients.locateBucket(bucketName);
    if (place !== region) {
      throw codedError(
        'InvalidParameter',
        `Bucket ${bucketName} is in ${place}. Deploy its function there: S3 and EventBridge call no function of another Region.`,
      );
    }
    return await readDeploymentReview(params, clients, options);
  }

  #isDeploying({ region, bucketName }: Deployment): boolean {
    // The function's name plays no part: two functions for one bucket have to wait for each other.
    // S3 replaces the notification settings of a bucket as a whole, so deploys side by side could
    // overwrite each other's.
    return this.runs.some((run) => run.region === region && run.bucketName === bucketName);
  }

  #requireOwner(): Owner {
    const owner = this.#services.identity.currentOwner();
    if (!owner) throw codedError('NotLoggedIn', 'No credentials');
    return owner;
  }

  #isSignedIn(owner: Owner): boolean {
    return isSameOwner(owner, this.#services.identity.currentOwner());
  }
}

/** Nothing was changed, and another review has to come first. */
function refuse(error: string): DeployResult {
  // The code tells the caller that a new review is needed, and the empty lists that there is
  // nothing to clean up.
  return {
    success: false,
    error,
    code: 'PREFLIGHT_REQUIRED',
    progress: [],
    resources: [],
    rollbackStatus: 'not-needed',
  };
}
