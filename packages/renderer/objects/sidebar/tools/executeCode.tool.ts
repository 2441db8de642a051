import { CodeXml } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Runs code that works with the bucket. Its dialog is still to be built. */
export const executeCode: Tool = {
  id: 'execute-code',
  on: 'bucket',
  label: 'sidebar.row.executeCode',
  icon: CodeXml,
  menu: [2, 1],
};
