/*
 * Connects the window's publishing requests to environments, plans and deploys. Saving and
 * previewing both pass through `keep`, which reads the distribution again and stores the result; a
 * preview then locks a plan, and a deploy takes that plan by its id, removes it and runs it.
 * Deploys and the invalidations after folder syncs are registered as background work, and the
 * requests for the edge and for functions are registered last with the same services.
 */
import { type PublishEnvironment, siteRequests } from '@corvane/bridge/publish/sites.ts';
import type { RequestRegistry } from '@corvane/shell';
import { cloudFrontAsker, permitted, requireDistributionId } from '../delivery/index.ts';
import { answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { tellProgress } from '../requests/tellProgress.ts';
import { placeOf } from '../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../s3/places/refuseMeeting.ts';
import { LockedPlans } from '../two-panes/index.ts';
import { recordedChange } from '../workbench/index.ts';
import { countsQueries } from './countsQueries.ts';
import { Deploys } from './deploys.ts';
import { Environments, readEnvironment, siteRootOf } from './environments.ts';
import { registerFunctions } from './functions/registerFunctions.ts';
import type { LockedDeploy } from './lockedDeploy.ts';
import { planDeploy } from './planDeploy.ts';
import type { PublishOptions } from './publishServices.ts';
import { registerEdge } from './registerEdge.ts';
import { SyncInvalidations } from './syncInvalidations.ts';

/** Lets the window put local folders on the web, behind CloudFront. */
export function registerPublish(
  requests: RequestRegistry,
  options: PublishOptions,
  { syncPause }: { syncPause?: number } = {},
): void {
  const { shell, identity, folders, records, workbench, getMainWindow } = options;
  const ask = cloudFrontAsker(options);
  const environments = new Environments(shell);
  const plans = new LockedPlans<LockedDeploy>();
  // One object for all parts: `planDeploy` adds to the same `plans` in which the deploy handler
  // looks.
  const services = { ...options, ask, environments, plans };
  const deploys = new Deploys(services);
  options.work.register(deploys);
  const invalidations = new SyncInvalidations(services, syncPause);
  options.work.register(invalidations);
  // An emitter calls its listeners with itself as `this`, so this method has to stay bound to its
  // instance.
  options.syncedChanges.on('changed', invalidations.onObjectsChanged);
  const account = () => {
    const names = identity.accountIdentifiers();
    requireInput(names.length, 'No credentials found', 'NotLoggedIn');
    return names;
  };
  /** Keeps an environment with what its distribution reads now. */
  const keep = async (owner: string[], environment: ReturnType<typeof readEnvironment>) => {
    const { distributionId } = environment;
    requireDistributionId(distributionId);
    const placed = await ask(async (cloudFront) => {
      const { Distribution } = await permitted('cloudfront:GetDistribution', () =>
        cloudFront.getDistribution({ Id: distributionId }),
      );
      // What is spread later wins: the root read from the distribution replaces any bucket and
      // prefix that the environment came with.
      const { DomainName = '', DistributionConfig } = Distribution!;
      return {
        ...environment,
        domainName: DomainName,
        ...siteRootOf(DistributionConfig),
        countsQueries: await countsQueries(cloudFront, DistributionConfig!),
      };
    });
    // Has to be read before the save below, or there would be no earlier root to compare with. A
    // new environment has none, and nothing is forgotten for it.
    const before = environments.list(owner).find(({ id }) => id === placed.id);
    // What earlier deploys have brought elsewhere is none of the new place.
    if (before && rootOf(before) !== rootOf(placed)) records.forget(placed.id);
    environments.save(owner, placed);
    return placed;
  };

  const otherwise = 'AWS gave no reason.';
  const handlers = logged<typeof siteRequests>({
    zavuPublishChooseFolder: () =>
      answerCoded('Could not open the folder dialog', async () => {
        const parent = getMainWindow();
        if (!parent) throw new Error('No browser window available');
        const title = 'Choose the folder that your build makes';
        const chosen = await shell.dialogs.showOpenDialog({ parent, title, select: 'folder' });
        if (chosen.canceled) return { folder: undefined };
        const [folder] = chosen.paths;
        // Noted before the path is returned, because saving and planning look the folder up
        // through `folders.resolve`.
        await folders.add(folder!);
        return { folder };
      }),
    zavuPublishListEnvironments: () =>
      answerCoded(otherwise, () => ({ environments: environments.list(account()) })),
    zavuPublishSaveEnvironment: (wanted) =>
      answerCoded(otherwise, async () => {
        const owner = account();
        if ('forget' in wanted) {
          // The lookup under the owner comes before the removal, so an id that belongs to another
          // account fails here and nothing is deleted.
          const { id } = environments.get(owner, wanted.forget);
          environments.remove(id);
          records.forget(id);
        } else {
          const environment = readEnvironment(wanted.environment ?? {});
          // An id means that an existing environment is changed, which must then be the owner's
          // own. Without one it is new.
          if (wanted.environment.id) environments.get(owner, environment.id);
          // A folder that cannot be resolved fails here, before AWS is asked and before anything
          // is saved.
          await folders.resolve(environment.folder, 'read');
          await keep(owner, environment);
        }
        return { environments: environments.list(owner) };
      }),
    zavuPublishPlan: ({ environmentId }) =>
      answerCoded(otherwise, async () => {
        const owner = account();
        // The environment is refreshed before planning, so a preview follows an origin path or
        // cache policy that was changed since the last save.
        return await planDeploy(services, await keep(owner, environments.get(owner, environmentId)));
      }),
    zavuPublishDeploy({ planId, confirm, runId }, event) {
      // Looked up outside `make`, so that the record can name the site. The plan may be missing
      // here; `make` refuses that case.
      const plan = plans.find(planId);
      return recordedChange(workbench, {
        operation: 'Deploy site',
        resource: plan?.environment.name,
        confirm,
        make: async () => {
          requireInput(plan, 'This preview is too old. Look at the changes again.', 'PlanExpired');
          // Removed before the run, so a second call with the same id gets "PlanExpired", also
          // when this deploy fails halfway or is refused in the next step.
          plans.remove(planId);
          const { bucket, prefix } = plan.environment;
          // The preview checked this too, but a move may have begun in the folder since then.
          await refuseMeeting(options.work, { takes: [placeOf(options, bucket, prefix)] });
          return await deploys.run(plan, tellProgress(event, runId));
        },
        describe: ({ uploaded, deleted }) => ({
          resource: plan!.environment.name,
          detail: `${uploaded} uploaded, ${deleted} deleted`,
        }),
      });
    },
  });
  registerHandlers(requests, siteRequests)(handlers);
  registerEdge(requests, services);
  registerFunctions(requests, services);
}

/**
 * As JSON the three parts keep their borders: bucket "a" with prefix "bc" cannot equal bucket "ab"
 * with prefix "c", as plain joining would allow.
 */
const rootOf = ({ distributionId, bucket, prefix }: PublishEnvironment) =>
  JSON.stringify([distributionId, bucket, prefix]);
