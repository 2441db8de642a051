import { areaLabel, type CatalogEntry, hiddenAreaOfEntry, interfaceModeStore } from '../../window/index.ts';
import type { PaletteContext } from './paletteContext.ts';

/** Says of a feature that has opened how to get on in it, and offers to show its area when the window hides that. */
export function tellAfterwards(entry: CatalogEntry, push: PaletteContext['push']): void {
  const { title, afterHint } = entry;
  const mode = interfaceModeStore.getState();
  const area = hiddenAreaOfEntry(mode, entry);
  if (area === 'everything')
    push({
      title: `${title} is hidden in Essentials`,
      message: 'Opened from the command palette.',
      action: { label: 'Show everything', onClick: mode.showEverything },
    });
  else if (area)
    push({
      title: `${areaLabel(area)} is hidden in Essentials`,
      message: `Opened ${title} from the command palette.`,
      action: { label: `Always show ${areaLabel(area)}`, onClick: () => mode.revealArea(area) },
    });
  if (afterHint) push({ title, message: afterHint });
}
