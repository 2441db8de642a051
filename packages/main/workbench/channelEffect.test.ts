import { allRequests } from '@corvane/bridge/api.ts';
import { expect, it } from 'vitest';
import { mayChange, namesChange, usesActiveProfileMutationGuard } from './channelEffect.ts';

/** Named like changes, yet never refused by the channel. A colon or a slash at the end stands for a whole family. */
const open = [
  // They change this computer only.
  'auth/',
  'auto-update/',
  'cancelSignIn',
  'createAwsProfile',
  'deleteAwsProfile',
  'editInPlace:stop',
  'externalProtocol:',
  'localObjectProxy:',
  'multiDownload:execute',
  'networkSettings:',
  'prefixMove:',
  'saveTextFile',
  'secureStore:',
  'showUploadDialog',
  // Their handlers ask the guard themselves.
  'crossProfileSync:',
  'crossProfileTransfer:',
  'executeCLICommand',
  'zavu:',
  // This one asks whether a restore has ended.
  'glacier:getRestoreStatus',
  // This one says what a restore would do.
  'timeTravel:planRestore',
];

/** Changes whose names do not say so. */
const guarded = [
  'bulkObjectGovernance:setLegalHold',
  'bulkObjectGovernance:setRetention',
  'bulkTagging:clear',
  'bulkTagging:merge',
  'bulkTagging:set',
  'cloudFront:promoteStagingDistribution',
  'dropZones:ensurePublicAccess',
  'dropZones:hostPage',
  'dropZones:revokePublicAccess',
  'dropZones:unhostPage',
  'enableBucketAcls',
  'enableS3Metadata',
  'folderSync:confirmPendingSync',
  'folderSync:resolveConflict',
  'folderSync:resolveConflictsBulk',
  'folderSync:syncNow',
  'folderSync:toggleAutoSync',
  'folderSync:toggleEnabled',
  'lambdaBuilder:addS3Permission',
  'lambdaBuilder:cleanupWorkflow',
  'lambdaBuilder:configureS3Trigger',
  'lambdaBuilder:invoke',
  'pii:remediateFinding',
  'resumePendingUploads',
];

it('guards the requests that are named like changes, with these exceptions', () => {
  const differing = allRequests
    .map(({ channel }) => channel)
    .filter((channel) => usesActiveProfileMutationGuard(channel) !== namesChange(channel));
  const [named, unnamed] = [differing.filter(namesChange), differing.filter((each) => !namesChange(each))];
  const exceptionOf = (channel: string) =>
    open.find((each) => (/[:/]$/.test(each) ? channel.startsWith(each) : channel === each)) ?? channel;
  expect([...new Set(named.map(exceptionOf))].sort()).toEqual([...open].sort());
  expect(unnamed.sort()).toEqual(guarded);
});

it('leaves no request of a family open that is to be guarded as a whole or not at all', () => {
  const families = open.filter((each) => /[:/]$/.test(each));
  const inside = allRequests.filter(({ channel }) => families.some((family) => channel.startsWith(family)));
  expect(inside.filter(({ effect }) => effect === 'changes')).toEqual([]);
});

it('keeps nobody from stopping what runs', () => {
  const stopping = allRequests.filter(({ channel }) => /cancel|stop|pause/i.test(channel));
  expect(stopping.filter(({ effect }) => effect === 'changes')).toEqual([]);
});

it.each([
  ['deleteObjects', true],
  ['listObjectVersions', false],
  // The family is the first word, so that a verb of reading after it does not count.
  ['glacier:getRestoreStatus', true],
  ['mirelo:copy-deep-link', true],
  ['dropZones:setEnabled', true],
  ['folderSync:setAutoPull', true],
  ['dropZones:listUploads', false],
  ['lambdaBuilder:rehearseDeployment', false],
])('judges %s by its words', (channel, change) => {
  expect(namesChange(channel)).toBe(change);
});

it.each([
  ['deleteFolder', true],
  ['zavu:publish:deploy', true],
  ['cancelUpload', true],
  ['listBuckets', false],
])('tells whether %s may change something', (channel, may) => {
  expect(mayChange(channel)).toBe(may);
});
