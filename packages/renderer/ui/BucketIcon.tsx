import { createLucideIcon } from 'lucide-react';

/** A bucket, drawn like the other icons. */
export const BucketIcon = createLucideIcon('bucket', [
  ['ellipse', { cx: '12', cy: '6', rx: '8.5', ry: '3', key: 'rim' }],
  ['path', { d: 'm3.5 6 2.2 12.6C5.9 20 8.6 21 12 21s6.1-1 6.3-2.4L20.5 6', key: 'side' }],
]);
