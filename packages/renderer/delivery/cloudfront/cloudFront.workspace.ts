/*
 * Offers the CloudFront view under its mode, loading its module when first rendered.
 */
import { lazy } from 'react';
import type { Workspace } from '../../window/index.ts';

export const cloudFront: Workspace = {
  mode: 'cloudfront',
  component: lazy(async () => ({ default: (await import('./CloudFrontWorkspace.tsx')).CloudFrontWorkspace })),
};
