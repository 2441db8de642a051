import { Eye } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Shows what an object is and what is in it. */
export const previewObject: Tool = {
  id: 'object-preview',
  on: 'object',
  label: 'Preview',
  icon: Eye,
  dialog: async () => (await import('./ItemPreviewModal.tsx')).ItemPreviewModal,
};
