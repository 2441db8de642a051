/*
 * Deploys local folders as sites and now and then puts an older build back first. While a folder
 * of the bucket has no environment, deploy adds a site for it; only once each has one does it pick
 * an environment and deploy. The order then is: plan, keep a copy of the folder, give up in the
 * ledger what the plan replaces, deploy by the id of the plan.
 */
import { cpSync, existsSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { siteDistribution } from '../support/siteDistribution.ts';
import { bring, change } from './desks.ts';
import { describe, folders, isIn, names, type Person } from './person.ts';
import { bucket } from './places.ts';

/** Deploys a folder of this computer to a site in the bucket, after a look at what that changes. */
export async function deploy(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  if (person.storage.name !== 'here') return '';
  const listed = await api.zavuPublishListEnvironments();
  const environments = listed.success ? listed.environments : [];
  const free = folders.find((folder) => environments.every(({ prefix }) => prefix !== folder));
  if (free) return await addSite(person, free);
  const { id: environmentId, name, folder, prefix, startPage } = lots.pick(environments);
  if (lots.isDrawn(0.2)) await goBackToBuild(person, folder);
  const start = join(folder, startPage);
  // This comes before the plan, which is thus made with a start page in place.
  if (!existsSync(start)) person.log(await change(person, start, 'writes'));
  const planned = await api.zavuPublishPlan({ environmentId });
  if (!planned.success) return `cannot deploy ${name}: ${describe(planned)}`;
  const { planId, changes } = planned;
  keepBuild(person, folder);
  // Changes of the kind new replace nothing, so they are left out. A path a under the prefix one/
  // becomes the key one/a and then a place. These are given up before the deploy, since it
  // replaces them.
  const replaced = changes.filter(({ kind }) => kind !== 'new').map(({ path }) => person.at(prefix + path));
  const given = await ledger.giveUp(isIn(...replaced));
  const reply = await api.zavuPublishDeploy({ planId, confirm: true });
  return `deploys ${folder} to ${name}, without ${given}: ${describe(reply)} ${JSON.stringify(reply)}`;
}

/** There is one in each of the folders. */
async function addSite({ api, lots }: Person, folder: string): Promise<string> {
  const distribution = siteDistribution(bucket, folder.slice(0, -1));
  // The one before may have been made, though its answer was lost.
  const made = await api.createDistribution({ ...distribution, CallerReference: `${lots.draw()}` });
  if (!made.success) return `makes no site: ${describe(made)}`;
  const chosen = await api.zavuPublishChooseFolder();
  if (!chosen.success || !chosen.folder) return '';
  const reply = await api.zavuPublishSaveEnvironment({
    environment: {
      ...{ name: folder, folder: chosen.folder, distributionId: made.distribution.Id },
      ...{ startPage: names[0]!, followsSyncs: lots.isDrawn(0.5) },
    },
  });
  return `makes a site of ${chosen.folder} in ${folder}: ${describe(reply)}`;
}

const buildsIn = ({ home }: Person) => join(home, 'builds');

/** Keeps what is deployed, as a repository does. */
function keepBuild(person: Person, folder: string): void {
  const builds = buildsIn(person);
  mkdirSync(builds, { recursive: true });
  // The number of builds so far names the next one: 0, 1, 2. That stays unique as long as none is
  // removed.
  cpSync(folder, join(builds, `${readdirSync(builds).length}`), { recursive: true });
}

/** Lets a folder be again as it was deployed once. */
async function goBackToBuild(person: Person, folder: string): Promise<void> {
  const builds = buildsIn(person);
  if (!existsSync(builds)) return;
  const build = join(builds, person.lots.pick(readdirSync(builds)));
  // Only the known names are brought back; a file that the build lacks stays in the folder as it
  // is.
  for (const name of names) {
    const kept = join(build, name);
    if (existsSync(kept)) person.log(await bring(person, kept, join(folder, name)));
  }
}
