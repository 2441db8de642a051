import { ShieldCheck } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Who may do what with the bucket. Its dialog is still to be built. */
export const accessControl: Tool = {
  id: 'access-control',
  on: 'bucket',
  label: 'sidebar.row.accessControl',
  icon: ShieldCheck,
  menu: [2, 2],
};
