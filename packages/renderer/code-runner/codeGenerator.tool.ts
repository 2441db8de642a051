import { CodeXml } from 'lucide-react';
import type { Tool } from '../window/index.ts';

const shared = {
  icon: CodeXml,
  dialog: async () => (await import('./generator/CodeGeneratorPanel.tsx')).CodeGeneratorPanel,
} as const;

/** Programs for the bucket, beginning with the shown folder. */
export const codeGeneration: Tool = {
  ...shared,
  id: 'code-generation',
  on: 'folder',
  label: 'Generate code',
  menu: [3, 7],
};

/** Programs for one object. */
export const objectCode: Tool = {
  ...shared,
  id: 'object-code',
  on: 'object',
  label: 'Generate code',
  menu: [1, 4],
};

/** Programs for a bucket that need not be open. */
export const executeCode: Tool = {
  ...shared,
  id: 'execute-code',
  on: 'bucket',
  label: 'sidebar.row.executeCode',
  menu: [2, 1],
};
