export { registerAccessGrants } from './access-grants/registerAccessGrants.ts';
export { readAcl, replaceAcl } from './acl/bucketAcl.ts';
export { fromS3Grant } from './acl/grants.ts';
export { policySetting } from './bucket-policy/policySetting.ts';
export { areSameCorsRules } from './cors/corsRules.ts';
export { corsSetting } from './cors/corsSetting.ts';
export { readCorsRules } from './cors/readCorsRules.ts';
export {
  blocksSame,
  publicAccessBlockSetting,
  readPublicAccessBlock,
} from './public-access-block/publicAccessBlock.ts';
export { registerPermissions } from './registerPermissions.ts';
