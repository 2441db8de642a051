import { Zap } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

// What is still to be built. An entry moves into its feature's own `*.tool.ts`, where it gets its dialog.

/** Of the shown folder and its bucket. */
export const folderTools: readonly Tool[] = [
  { id: 'lambda-triggers', on: 'folder', label: 'Lambda triggers', icon: Zap, menu: [3, 3] },
];
