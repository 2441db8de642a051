/*
 * Lets the user preview what a deploy would change and then start it. `useDeploy` holds the plan,
 * the failure and the progress; `Deploy` turns them into buttons and a status line, and hands the
 * plan on to the list of changes and to the invalidation panel. A preview has to come first, as
 * the Deploy button needs its plan.
 */
import type { PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { Rocket } from 'lucide-react';
import { countOr, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { DeployChanges } from './DeployChanges.tsx';
import { InvalidationPaths } from './InvalidationPaths.tsx';
import { useDeploy } from './useDeploy.ts';

/** Brings a folder to its site, once the user has seen what changes. */
export function DeploySite({ environment }: { environment: PublishEnvironment | undefined }) {
  // `Deploy` is a component of its own because `useDeploy` needs an environment and React does not
  // allow a hook to be called conditionally.
  if (environment) return <Deploy environment={environment} />;
  return (
    <>
      <WorkbenchPanel panel="site-deploy" title="Deploy a site">
        <p className="text-muted">This needs an environment.</p>
      </WorkbenchPanel>
      <InvalidationPaths plan={undefined} />
    </>
  );
}

function Deploy({ environment }: { environment: PublishEnvironment }) {
  // `done` is the number of files uploaded so far, and undefined while no deploy has reported
  // progress.
  const { plan, failure, isPending, done, preview, deploy } = useDeploy(environment);
  const total = plan?.changes.length ?? 0;
  // Deletions are part of `total` but not of `uploads`: one new, one changed and one gone file
  // make 3 and 2. Progress is measured against `uploads`, as it would otherwise stop short of the
  // end.
  const uploads = plan?.changes.filter(({ kind }) => kind !== 'gone').length ?? 0;
  // A plan without changed files can still have paths to invalidate, and that alone is worth a
  // deploy.
  const hasWork = !!plan && (total > 0 || plan.paths.length > 0);
  // `deploy` gets the very plan that is on display, so the user starts what was shown. The status
  // goes from the summary to the upload count and then to the wait for CloudFront; with deletions
  // only, `uploads` is 0 and the count is skipped. While something is pending, the spinner is on
  // the preview button without a plan and on Deploy with one.
  return (
    <>
      <WorkbenchPanel
        panel="site-deploy"
        title={`Deploy to ${environment.name}`}
        description="What pages load goes up first, then the pages, and the start page last. Files that are gone are deleted when no visitor needs them any more."
        actions={
          <>
            <Button
              variant="outline"
              size="sm"
              loading={isPending && !plan}
              onClick={preview}
              disabled={isPending}
            >
              {plan ? 'Look again' : 'Preview changes'}
            </Button>
            {hasWork && (
              <Button size="sm" loading={isPending} loadingText="Deploying…" onClick={() => deploy(plan)}>
                <Rocket aria-hidden />
                Deploy
              </Button>
            )}
          </>
        }
      >
        {failure && <InlineNotice variant="danger">{failure}</InlineNotice>}
        {!plan && !failure && (
          <p className="text-muted">
            Compares {environment.folder} with s3://{environment.bucket}/{environment.prefix}. Only the
            content counts: a build gives each file a new time.
          </p>
        )}
        {plan && (
          <div className="grid gap-3">
            <p role="status">
              {done === undefined ? (
                <>
                  <strong>{countOr('Nothing', total, 'file')}</strong> to change,{' '}
                  {pluralizeCount(plan.unchanged, 'file')} as before.
                </>
              ) : done < uploads ? (
                `${done} of ${pluralizeCount(uploads, 'file')} uploaded…`
              ) : (
                'All is uploaded. CloudFront drops its old copies, which takes a minute or two…'
              )}
            </p>
            <DeployChanges plan={plan} />
          </div>
        )}
      </WorkbenchPanel>
      <InvalidationPaths plan={plan} />
    </>
  );
}
