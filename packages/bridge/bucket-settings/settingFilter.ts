import type { Tag } from './tags.ts';

/** What of a bucket's objects a setting is for: those for which all of it holds, or all objects. */
export interface SettingFilter {
  prefix?: string | undefined;
  tag?: Tag | undefined;
  and?: { prefix?: string | undefined; tags?: Tag[] | undefined } | undefined;
}
