import { allRequests } from '@corvane/bridge/api.ts';

const effects = new Map(allRequests.map(({ channel, effect }) => [channel, effect]));

/** Whether the read-only guard sees to a channel's requests: as declared, or else by the channel's words. */
export function usesActiveProfileMutationGuard(channel: string): boolean {
  const effect = effects.get(channel);
  return effect ? effect === 'changes' || effect === 'stops' : namesChange(channel);
}

/** Whether a channel's requests only stop what the user has started, which nothing may keep them from. */
export function onlyStops(channel: string): boolean {
  return effects.get(channel) === 'stops';
}

/** Whether a channel's requests may change something at AWS, whoever asks the guard for them. */
export function mayChange(channel: string): boolean {
  return effects.get(channel) === 'checked' || usesActiveProfileMutationGuard(channel);
}

const readVerbs = new Set(
  'list get head preview plan search fetch check is estimate dryrun stats history status'.split(' '),
);
const changeVerbs = new Set(
  `create put delete remove empty update upload copy move rename restore abort start stop cancel deploy publish
  invalidate save apply execute schedule`.split(/\s+/),
);

/** Whether a channel is named like a change at AWS: by a verb of change, unless it begins with a verb of reading. */
export function namesChange(channel: string): boolean {
  const words = channel
    .replace(/(?<=[a-z\d])(?=[A-Z])/g, ' ')
    .toLowerCase()
    .split(/[^a-z\d]+/);
  if (readVerbs.has(words[0]!)) return false;
  return words.some((word) => changeVerbs.has(word)) || /setenabled|setauto/.test(words.join(''));
}
