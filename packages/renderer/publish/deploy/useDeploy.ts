/*
 * Holds the state of comparing an environment's folder with its site and of deploying the
 * difference. `preview` fetches a plan and keeps it; the caller passes a plan to `deploy`, which
 * clears the kept one on success. Both go through one runner, so they share `isPending` and
 * `failure`.
 */
import type { DeployPlan, PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useCountedRun } from '../../bucket-settings/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';

/** Looks at what a deploy would change, and does that. */
export function useDeploy({ id, name, bucket, domainName }: PublishEnvironment) {
  const { push } = useToast();
  const [plan, setPlan] = useState<DeployPlan>();
  const [failure, setFailure] = useState<string>();
  const { done, follow } = useCountedRun();
  const compare = useChange({ request: () => api.zavuPublishPlan({ environmentId: id }) });
  const deploy = useChange({
    // Only the plan's id is sent, not its changes, so altering a plan on this side would not alter
    // the deploy.
    request: ({ planId }: DeployPlan) =>
      follow((runId) => api.zavuPublishDeploy({ planId, confirm: true, runId })),
    touches: () => [
      ['cloudFront', 'invalidations'],
      ['bucketObjects', bucket],
    ],
    name: 'Deploy',
    review: ({ changes, paths }: DeployPlan) => {
      // Whatever is not `gone` counts as an upload, and deletions are the rest: 5 changes of which
      // 2 are `gone` give 3 uploads and 2 deletions. The bytes leave out deleted files.
      const uploads = changes.filter(({ kind }) => kind !== 'gone');
      return {
        operation: 'site-deploy',
        resource: `s3://${bucket} → ${domainName}`,
        permissions: ['s3:ListBucket', 's3:PutObject', 's3:DeleteObject', 'cloudfront:CreateInvalidation'],
        usage: {
          objectCount: uploads.length,
          bytes: uploads.reduce((sum, { size }) => sum + size, 0),
          invalidationPaths: paths.length,
        },
        details: [
          `${pluralizeCount(uploads.length, 'file')} uploaded`,
          `${pluralizeCount(changes.length - uploads.length, 'file')} deleted`,
          `${pluralizeCount(paths.length, 'path')} fetched anew by CloudFront`,
        ],
      };
    },
  });
  const { run, isPending } = useSingleFlight(async (work: () => Promise<void>) => {
    setFailure(undefined);
    try {
      await work();
    } catch (error) {
      // Declining the review is no failure: the plan stays, so it can be deployed later without
      // comparing again. Other errors drop it.
      if (error instanceof ReviewDeclined) return;
      setPlan(undefined);
      setFailure(messageOf(error, 'The site could not be compared with its folder'));
    }
  });
  return {
    plan,
    failure,
    isPending,
    /** How many files a deploy has dealt with, once it takes a while. */
    done,
    preview: () => run(async () => setPlan(await compare())),
    deploy: (chosen: DeployPlan) =>
      run(async () => {
        // The plan is cleared only after the deploy has succeeded, since its changes are then no
        // longer outstanding.
        const { uploaded, deleted } = await deploy(chosen);
        setPlan(undefined);
        push({
          variant: 'success',
          title: `${name} is deployed`,
          message: `${pluralizeCount(uploaded, 'file')} uploaded, ${deleted} deleted. Visitors get them within a minute or two.`,
        });
      }),
  };
}
