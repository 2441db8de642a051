/*
 * Draws the paths that a deploy would have CloudFront drop, from the plan that the caller hands
 * in. Nothing is fetched or kept here, so the panel follows that plan from render to render.
 */
import type { DeployPlan } from '@corvane/bridge/publish/sites.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

/** What CloudFront drops its copies of, as visitors would go on seeing these. */
export function InvalidationPaths({ plan }: { plan: DeployPlan | undefined }) {
  return (
    <WorkbenchPanel
      panel="incremental-deploy"
      title="What visitors get anew"
      description="After a deploy, CloudFront drops its copies of what has changed, and only of that. New files need nothing."
    >
      {!plan && <p className="text-muted">The preview of a deploy shows the paths.</p>}
      {plan?.paths.length === 0 && (
        <p className="text-muted">Nothing that CloudFront may have has changed.</p>
      )}
      {!!plan?.paths.length && (
        <ul aria-label="Paths" className="flex flex-wrap gap-1.5">
          {plan.paths.map((path) => (
            <li
              key={path}
              className="wrap-anywhere select-text rounded-sm border border-line-strong px-1.5 py-0.5 font-mono text-xs"
            >
              {path}
            </li>
          ))}
        </ul>
      )}
      {plan?.paths[0] === '/*' && (
        <p className="mt-2 text-muted text-xs">All copies go at once: it counts as one path.</p>
      )}
    </WorkbenchPanel>
  );
}
