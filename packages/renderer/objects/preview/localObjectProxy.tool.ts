import { Cable } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Hands an object to a program on this computer. That ends with the preview, so it is done there. */
export const localObjectProxy: Tool = {
  id: 'object-local-proxy',
  on: 'object',
  label: 'Local object proxy',
  icon: Cable,
  dialog: async () => (await import('./ItemPreviewModal.tsx')).LocalProxyPreview,
};
