/*
 * Gathers the eight workbench pages into one read-only list. The overview comes first and
 * troubleshooting last, while the imports above follow the alphabet.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { powerhouseAiRetrieval } from './powerhouseAiRetrieval.ts';
import { powerhouseGuardrails } from './powerhouseGuardrails.ts';
import { powerhouseLakehouse } from './powerhouseLakehouse.ts';
import { powerhouseOverview } from './powerhouseOverview.ts';
import { powerhousePipelines } from './powerhousePipelines.ts';
import { powerhousePublish } from './powerhousePublish.ts';
import { powerhouseSpeed } from './powerhouseSpeed.ts';
import { powerhouseTroubleshooting } from './powerhouseTroubleshooting.ts';

/**
 * Adding a page takes both an import and an entry here; with the entry missing, its text does not
 * reach users of this list.
 */
export const workbench: readonly DocsPageText[] = [
  powerhouseOverview,
  powerhouseLakehouse,
  powerhousePublish,
  powerhouseAiRetrieval,
  powerhousePipelines,
  powerhouseGuardrails,
  powerhouseSpeed,
  powerhouseTroubleshooting,
];
