/** The object list takes this share of the width at least, and leaves as much to the Inspector. */
export const INSPECTOR_SPLIT_MIN = 0.2;
export const INSPECTOR_SPLIT_MAX = 0.8;

/** What the object has of the Inspector's height, above the permissions of its bucket. */
const OBJECT_PERMISSIONS_SPLIT_DEFAULT = 0.65;
export const OBJECT_PERMISSIONS_SPLIT_MIN = 0.2;
export const OBJECT_PERMISSIONS_SPLIT_MAX = 0.8;

/** What is known of the bucket has this share of the width beside the policy editor. */
const POLICY_WORKSPACE_RATIO_DEFAULT = 0.38;
export const POLICY_WORKSPACE_RATIO_MIN = 0.25;
export const POLICY_WORKSPACE_RATIO_MAX = 0.6;

/** How the room is divided, each with its usual, smallest and largest share. */
const ratios = {
  splitRatio: [0.6, INSPECTOR_SPLIT_MIN, INSPECTOR_SPLIT_MAX],
  // Beside the policy workspace, which is two columns wide.
  policySplitRatio: [0.35, INSPECTOR_SPLIT_MIN, INSPECTOR_SPLIT_MAX],
  objectPermissionsSplitRatio: [
    OBJECT_PERMISSIONS_SPLIT_DEFAULT,
    OBJECT_PERMISSIONS_SPLIT_MIN,
    OBJECT_PERMISSIONS_SPLIT_MAX,
  ],
  policyWorkspaceRatio: [
    POLICY_WORKSPACE_RATIO_DEFAULT,
    POLICY_WORKSPACE_RATIO_MIN,
    POLICY_WORKSPACE_RATIO_MAX,
  ],
} as const;
export type RatioName = keyof typeof ratios;
type Ratios = Record<RatioName, number>;

/** All ratios, within their bounds. */
export function ratiosOf(shares: Partial<Ratios>): Ratios {
  const names = Object.keys(ratios) as RatioName[];
  return Object.fromEntries(names.map((name) => [name, clampRatio(name, shares[name])])) as Ratios;
}

/** What is no number becomes the usual share. */
export function clampRatio(name: RatioName, share: unknown): number {
  const [usual, least, most] = ratios[name];
  if (typeof share !== 'number' || Number.isNaN(share)) return usual;
  return Math.min(most, Math.max(least, share));
}
