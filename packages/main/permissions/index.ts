export { registerAccessGrants } from './access-grants/registerAccessGrants.ts';
export { areSameCorsRules } from './cors/corsRules.ts';
export { readCorsRules } from './cors/readCorsRules.ts';
export { blocksSame, readPublicAccessBlock } from './public-access-block/publicAccessBlock.ts';
export { registerPermissions } from './registerPermissions.ts';
