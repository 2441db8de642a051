/*
 * Sorts a catalog target by its kind and answers whether it can be opened. Some kinds are there as
 * a whole; the others are looked up among the build panels, the browser commands, the tools or a
 * fixed list of actions.
 */
import { hasBuildPanel } from '../../buildTabs.ts';
import { isBrowserCommand } from '../../objects/index.ts';
import { tools } from '../../tools.ts';
import { type CatalogTarget, isToolBuilt } from '../../window/index.ts';

/** Whether this version has what the target leads to. */
export function isBuilt(target: CatalogTarget): boolean {
  switch (target.kind) {
    case 'workspace':
      if (target.mode === 'build') return hasBuildPanel(target.section, target.panel);
      return true;
    case 'bucket':
      return isBrowserCommand(target.tool) || hasTool(target.tool);
    case 'sidebar':
      return ['refresh-buckets', 'toggle-all-accounts'].includes(target.action) || hasTool(target.action);
    case 'docs':
    case 'legal':
    case 'inspector':
    case 'cloudfront':
    case 'shell':
      return true;
    case 'topbar':
      return ['search-across-buckets', 'storage-lens', 'aws-cli', 'language', 'support', 'log-out'].includes(
        target.action,
      );
  }
}

function hasTool(id: string): boolean {
  // An id that no tool has gives false, just as a tool that is not built does.
  return tools.some((tool) => tool.id === id && isToolBuilt(tool));
}
