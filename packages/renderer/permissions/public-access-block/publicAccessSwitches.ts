/*
 * Holds the short texts for the Block Public Access flags. The card draws its switches from this
 * list in this order, and the editor uses the labels to describe a state in words.
 */
import type { publicAccessBlockFlags } from '@corvane/bridge/permissions/publicAccessBlock.ts';

/**
 * Derived from the bridge's own list of flags, so both sides share one set of names.
 */
export type PublicAccessFlag = (typeof publicAccessBlockFlags)[number];

/** What each flag of Block Public Access does, in few words. */
export const publicAccessSwitches: { flag: PublicAccessFlag; label: string; hint: string }[] = [
  {
    flag: 'BlockPublicAcls',
    label: 'Block public ACLs',
    hint: 'Reject new public ACLs on the bucket and its objects.',
  },
  { flag: 'IgnorePublicAcls', label: 'Ignore public ACLs', hint: 'Treat existing public ACLs as private.' },
  {
    flag: 'BlockPublicPolicy',
    label: 'Block public bucket policies',
    hint: 'Reject bucket policies that grant public access.',
  },
  {
    flag: 'RestrictPublicBuckets',
    label: 'Restrict public buckets',
    hint: 'Block public/cross-account access through any policy.',
  },
];
