import type { BuildTab } from './window/index.ts';

// `import.meta.glob` has no type arguments here; tools.ts says why.
const files: Record<string, Record<string, BuildTab>> = import.meta.glob('./**/*.buildTab.ts', {
  eager: true,
});

/** The tabs that Build has: what the features' files named `*.buildTab.ts` export. */
export const buildTabs: readonly BuildTab[] = Object.values(files).flatMap((file) => Object.values(file));

/** Whether Build has the panel of the tab, the tab where no panel is named, or any tab where none is. */
export function hasBuildPanel(section?: string, panel?: string): boolean {
  return buildTabs.some(
    (tab) =>
      (section === undefined || tab.section === section) &&
      (panel === undefined || tab.panels.includes(panel)),
  );
}
