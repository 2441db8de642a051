/*
 * Checks the api that `createApi` builds on a door, without a real connection behind it.
 * `openDoor` makes a fresh door for each api, records what goes out in `sent`, and lets `push`
 * play the part of the other side. The tests first compare names, channels and counts of all
 * members, then the payload that arguments become. The rest deals with subscriptions: how they
 * end, what waits for a first listener, and that the page cannot overwrite anything. Exact totals
 * are part of the checks, so adding or removing a member means changing them too.
 */
import { expect, it } from 'vitest';
import type { Door, Listener } from '../door.ts';
import { createApi } from './bridge.ts';

/**
 * Loose on purpose of the tables below, which call members by name with arguments that the
 * compiler cannot match to them.
 */
type Member = (...args: unknown[]) => unknown;

/** A door that keeps what is sent and lets the test push events. */
function openDoor(reported: Partial<Door> = {}) {
  // Grows by one entry per request, in the order of the calls; tests find the channel of a request
  // by its position here.
  const sent: [channel: string, payload: unknown][] = [];
  // Holds what the api itself listens to as well as what a test subscribes, so it need not be
  // empty after `createApi`.
  const listeners: [channel: string, listener: Listener][] = [];
  // `reported` is spread last and can replace any of these defaults. A test that brings its own
  // `invoke` therefore no longer fills `sent`.
  const door: Door = {
    invoke: async (...request) => {
      sent.push(request as [string, unknown]);
      return `reply to ${request[0]}`;
    },
    on: (channel, listener) => void listeners.push([channel, listener]),
    // Takes away at most one entry per call, and only for the same channel and the same function.
    // A pair that is not there changes nothing, which lets tests end a subscription twice.
    off(channel, listener) {
      const index = listeners.findIndex((each) => each[0] === channel && each[1] === listener);
      if (index >= 0) listeners.splice(index, 1);
    },
    pathsForFiles: (files) => files.map(({ name }) => `/home/ada/${name}`),
    ...reported,
  };
  // Runs over a copy, so a listener that ends a subscription while it is called does not make the
  // loop skip the next one.
  const push = (channel: string, ...values: unknown[]) => {
    for (const [on, listener] of [...listeners]) if (on === channel) listener(...(values as never[]));
  };
  return { api: createApi(door), sent, listeners, push };
}

/** Every member by its name, those of a group as `group.member`. */
function membersOf(api: object): Map<string, Member> {
  // Goes one level deep: `initiateRestore` within `glacier` becomes `glacier.initiateRestore`.
  // Plain values such as `distributionChannel` are listed too, although they cannot be called.
  return new Map(
    Object.entries(api).flatMap(([name, member]): [string, Member][] =>
      typeof member === 'object'
        ? Object.entries(member as object).map(([inner, each]) => [`${name}.${inner}`, each])
        : [[name, member]],
    ),
  );
}

/** Members whose channels do not follow from their names. */
const namedApart: Record<string, string> = {
  startSSOAuth: 'auth/sso/start',
  pollSSOToken: 'auth/sso/poll',
  cancelSSOAuth: 'auth/sso/cancel',
  refreshSSOToken: 'auth/sso/refresh',
  listSSOAccounts: 'auth/sso/listAccounts',
  listSSORoles: 'auth/sso/listRoles',
  resolveSSOCredentials: 'auth/sso/resolveCredentials',
  checkSSOStatus: 'auth/sso/status',
  logoutSSO: 'auth/sso/logout',
  getAwsSessionStatus: 'auth/session/status',
  checkCLIVersion: 'auth/cli/checkVersion',
  startCLILogin: 'auth/cli/startLogin',
  checkCLILoginStatus: 'auth/cli/status',
  getCLICredentials: 'auth/cli/getCredentials',
  logoutCLI: 'auth/cli/logout',
  getAppVersion: 'app:getVersion',
  writeClipboardText: 'mirelo:write-clipboard-text',
  getAccountAuthStatus: 'account-auth:get-status',
  beginAccountLogin: 'account-auth:begin-login',
  listAccountDevices: 'account-auth:list-devices',
  revokeAccountDevice: 'account-auth:revoke-device',
  logoutAccount: 'account-auth:logout',
  logoutSession: 'session:logout',
  autoUpdateCheck: 'auto-update/check-for-updates',
  autoUpdateQuitAndInstall: 'auto-update/quit-and-install',
  copyCorvaneDeepLink: 'mirelo:copy-deep-link',
  checkMireloLinkTarget: 'mirelo:check-deep-link-target',
  getDistribution: 'cloudFront:getDistribution',
  createDistribution: 'cloudFront:createDistribution',
  updateDistribution: 'cloudFront:updateDistribution',
  deleteDistribution: 'cloudFront:deleteDistribution',
  createInvalidation: 'cloudFront:createInvalidation',
  listInvalidations: 'cloudFront:listInvalidations',
  getInvalidation: 'cloudFront:getInvalidation',
  createOriginAccessControl: 'cloudFront:createOriginAccessControl',
  deleteOriginAccessControl: 'cloudFront:deleteOriginAccessControl',
  listDistributions: 'cloudFront:listDistributions',
  listOriginAccessControls: 'cloudFront:listOriginAccessControls',
  listCloudFrontSpecialistResources: 'cloudFront:listSpecialistResources',
  createCloudFrontSpecialistResource: 'cloudFront:createSpecialistResource',
  promoteCloudFrontStagingDistribution: 'cloudFront:promoteStagingDistribution',
  cloudFrontPlanAdvisor: 'cloudFrontInsights:planAdvisor',
  cloudFrontListBucketRoutes: 'cloudFrontUrls:listBucketRoutes',
  listDirectoryBuckets: 'directoryBuckets:list',
  createDirectoryBucket: 'directoryBuckets:create',
  deleteDirectoryBucket: 'directoryBuckets:delete',
  getDirectoryBucketEndpoints: 'directoryBuckets:endpoints',
  probeDirectoryBucketSession: 'directoryBuckets:probeSession',
  listDirectoryBucketObjects: 'directoryBuckets:listObjects',
  readDirectoryBucketObject: 'directoryBuckets:readObject',
  listMultiRegionAccessPoints: 'mrap:list',
  getMultiRegionAccessPoint: 'mrap:get',
  getMultiRegionAccessPointOperation: 'mrap:operation',
  createMultiRegionAccessPoint: 'mrap:create',
  deleteMultiRegionAccessPoint: 'mrap:delete',
  getMultiRegionAccessPointRoutes: 'mrap:routes',
  updateMultiRegionAccessPointRoutes: 'mrap:updateRoutes',
  prefixMovePlan: 'planPrefixMove',
  prefixMoveStart: 'startPrefixMove',
  prefixMoveResume: 'resumePrefixMove',
  prefixMoveRetryFailures: 'retryPrefixMoveFailures',
  prefixMoveList: 'listPrefixMoveJobs',
};

/** The parts before the last colon of all channels that follow from their members' names. */
const families =
  `athena authDoctor awsAudit bulkObjectGovernance bulkTagging cloudFrontDoctor compatibleEndpoint
  costExplorer crossProfileSync crossProfileTransfer diagnostics dropZones editInPlace externalProtocol folderSync
  glacier glue inventory lambdaBuilder localObjectProxy mcp moneyLeaks multiDownload multipart nativeDrive
  networkSettings objectAnnotations pii prefixMove privateSearch secureStore shares storageClass storageLens tier4
  timeTravel transfer unifiedBuckets versionDiff virtualDrive zavu:accessGrants zavu:audit zavu:bedrock zavu:delivery
  zavu:edge zavu:guard zavu:lakehouse zavu:pipelines zavu:publish zavu:scans zavu:tables zavu:undo zavu:vault
  zavu:vectors`.split(/\s+/);

// Calls every request once without arguments and derives everything else from the channels that
// this leaves in `sent`.
it('has every member, and a channel of its own for each request, named as the member is', async () => {
  const { api, sent } = openDoor();
  const members = membersOf(api);
  // A plain value and two lookups of file paths, which are not requests and would upset the
  // pairing of names with channels.
  const rest = ['distributionChannel', 'getPathForFile', 'getPathsForFiles'];
  const named = (pattern: RegExp) => [...members.keys()].filter((name) => pattern.test(name));
  // The capital after "on" or "off" matters: without it, a request whose name merely begins with
  // these letters would be taken for a subscription.
  const requests = [...members.keys()].filter((name) => !/^(on|off)[A-Z]/.test(name) && !rest.includes(name));
  // One after another, so that `channels[index]` belongs to `requests[index]` in all that follows.
  for (const name of requests) await members.get(name)!();
  const channels = sent.map(([channel]) => channel);

  // The totals add up: 559 requests, 47 subscriptions, 10 removals and the 3 in `rest` make 619.
  // Members in groups are counted again under `inGroups`. As many different channels as requests
  // means that no two share one.
  expect({
    members: members.size,
    requests: requests.length,
    channels: new Set(channels).size,
    subscriptions: named(/^on[A-Z]/).length,
    removals: named(/^off[A-Z]/).length,
    inGroups: named(/\./).length,
  }).toEqual({ members: 619, requests: 559, channels: 559, subscriptions: 47, removals: 10, inGroups: 16 });

  const following = requests.flatMap((name, index) => (name in namedApart ? [] : [[name, channels[index]!]]));
  // Turns 'tier4:endSearch' into 'tier4EndSearch'. A channel without a colon stays as it is.
  const asMember = (channel: string) => channel.replace(/:(.)/g, (_, first: string) => first.toUpperCase());
  // Looks only at the entries of `namedApart`, but fails as well when one of them names a member
  // that is gone.
  expect(Object.fromEntries(requests.map((name, index) => [name, channels[index]]))).toMatchObject(
    namedApart,
  );
  // The dot of a group is made a colon first, so both `glacier.initiateRestore` and a flat
  // `glacierInitiateRestore` would match 'glacier:initiateRestore'.
  expect(following.map(([, channel]) => asMember(channel!))).toEqual(
    following.map(([name]) => asMember(name!.replace('.', ':'))),
  );
  // 'zavu:guard:x' gives 'zavu:guard'. For a channel without a colon `lastIndexOf` is -1, and
  // `Math.max` makes that an empty family instead of a name short of its last letter.
  const found = following.map(([, channel]) => channel!.slice(0, Math.max(0, channel!.lastIndexOf(':'))));
  expect(found.filter((family) => family === '')).toHaveLength(130);
  // Only the found families are sorted here, so the list in `families` has to be kept in the same
  // order by hand.
  expect([...new Set(found)].filter(Boolean).sort()).toEqual(families);
});

it('answers with the reply as it came', async () => {
  expect(await openDoor().api.getAppVersion()).toBe('reply to app:getVersion');
  // A rejection has to reach the caller with its message, not turn into a reply.
  const failing = openDoor({ invoke: () => Promise.reject(new Error('Untrusted IPC sender')) });
  await expect(failing.api.refreshBuckets()).rejects.toThrow('Untrusted IPC sender');
});

const id = 'p1';
// Each row is a member, its arguments and the payload expected on the channel. Two ways of filling
// in a missing argument differ: `showUploadDialog` passes null on, whereas `storageLensList`
// replaces null by an empty record but keeps false. Extra arguments such as 'more' must not get
// across. For `folderSyncRestoreFileVersion`, a fifth argument of 1 arrives as `force: true`.
it.each<[member: string, args: unknown[], payload: unknown]>([
  // One argument goes as it is, and nothing else does.
  ['createBucket', [{ bucketName: 'b' }, 'more'], { bucketName: 'b' }],
  ['createBucket', [], undefined],
  ['refreshBuckets', ['more'], undefined],
  ['getDistribution', ['E1'], 'E1'],
  ['folderSyncSaveProfile', [{ id }], { id }],
  ['crossProfileSyncListRuns', [], undefined],
  ['crossProfileSyncListRuns', ['sync_1'], 'sync_1'],
  // A missing argument has a value that stands for it.
  ['showUploadDialog', [], 'files'],
  ['showUploadDialog', ['folders'], 'folders'],
  ['showUploadDialog', [null], null],
  ['costExplorer.getS3MonthlyTrend', [], {}],
  ['listDirectoryBuckets', [], {}],
  ['listMultiRegionAccessPoints', [], {}],
  ['diagnosticsBundle', [], {}],
  ['diagnosticsExportBundle', [], {}],
  ['storageLensList', [], {}],
  ['storageLensList', [null], {}],
  ['storageLensList', [false], false],
  ['storageLensList', [''], ''],
  ['storageLensList', [{ region: 'r' }], { region: 'r' }],
  // Several arguments become one record.
  ['updateBucketStorageClass', ['b', 'GLACIER'], { bucketName: 'b', storageClass: 'GLACIER' }],
  ['updateBucketStorageClass', ['b'], { bucketName: 'b' }],
  ...[
    'OpenLocalFolder',
    'DeleteProfile',
    'SyncNow',
    'CancelSync',
    'DryRun',
    'GetConflicts',
    'GetPendingConfirmation',
    'ConfirmPendingSync',
    'CancelPendingSync',
  ].map((action): [string, unknown[], unknown] => [`folderSync${action}`, [id, 'more'], { id }]),
  ['folderSyncToggleAutoSync', [id, true], { id, enabled: true }],
  ['folderSyncToggleEnabled', [id, false], { id, enabled: false }],
  ['folderSyncSetAutoPull', [id, true], { id, enabled: true }],
  ['folderSyncSetAutoPull', [id, true, 60_000], { id, enabled: true, intervalMs: 60_000 }],
  ['folderSyncCancelFile', [id, 'a/b'], { profileId: id, filePath: 'a/b' }],
  ['folderSyncGetAllProfiles', ['ada@example.com'], { email: 'ada@example.com' }],
  ['folderSyncResolveConflict', [id, 'a', 'both', {}], { id, relPath: 'a', choice: 'both', seen: {} }],
  ['folderSyncPreviewConflict', [id, 'a'], { id, relPath: 'a' }],
  [
    'folderSyncResolveConflictsBulk',
    [id, ['a'], 'local', [{}]],
    { id, relPaths: ['a'], choice: 'local', seen: [{}] },
  ],
  ['folderSyncListFileVersions', [id, 'a', 5], { id, relPath: 'a', limit: 5 }],
  [
    'folderSyncRestoreFileVersion',
    [id, 'a', 'v', 'local'],
    { id, relPath: 'a', versionId: 'v', target: 'local' },
  ],
  [
    'folderSyncRestoreFileVersion',
    [id, 'a', 'v', 'local', 1],
    { id, relPath: 'a', versionId: 'v', target: 'local', force: true },
  ],
  ['folderSyncPullFromS3', [id, ['a']], { id, paths: ['a'] }],
  ['folderSyncGetSyncHistory', [id, 5], { id, limit: 5 }],
  ['folderSyncGetSyncFileHistory', [id, 7, 5], { id, syncHistoryId: 7, limit: 5 }],
  ['folderSyncExportReport', [id, 'csv'], { id, format: 'csv' }],
])('%s with %j sends %j', async (member, args, payload) => {
  const { api, sent } = openDoor();
  // Spread, so that a row with no arguments differs from one that passes null.
  await membersOf(api).get(member)!(...args);
  // `toEqual` treats a key that holds undefined like a missing key, so a record may carry either
  // for an argument that was left out.
  expect(sent[0]![1]).toEqual(payload);
  if (member === 'folderSyncRestoreFileVersion') expect('force' in (payload as object)).toBe(args.length > 4);
});

it('calls back with the value of each event until the subscription is ended', () => {
  const { api, push } = openDoor();
  const heard: unknown[] = [];
  const callback = (...values: unknown[]) => void heard.push(values);
  // The same function twice makes two subscriptions, each with its own end.
  const [end, endOther] = [api.onRegionUpdated(callback), api.onRegionUpdated(callback)];
  push('regionUpdated', 'eu-west-1', 'more');
  expect(heard).toEqual([['eu-west-1'], ['eu-west-1']]);

  // These three calls together take away one of the two subscriptions, so 'eu-west-2' is heard
  // once. Ending twice must not reach the other one.
  api.offRegionUpdated(callback);
  end();
  end();
  push('regionUpdated', 'eu-west-2');
  expect(heard.slice(2)).toEqual([['eu-west-2']]);

  endOther();
  push('regionUpdated', 'eu-west-3');
  expect(heard).toHaveLength(3);
});

it('subscribes each member to the channel that it is named after', () => {
  const { api, listeners } = openDoor();
  // Left out because they work differently: the first takes a channel as its argument, the second
  // can hand over a waiting link, and the third returns no function to end it.
  const apart = ['onAutoUpdateEvent', 'onMireloDeepLink', 'onMultiDownloadProgress'];
  const found = [...membersOf(api)].flatMap(([name, subscribe]) => {
    if (!/^on[A-Z]/.test(name) || apart.includes(name)) return [];
    subscribe(() => {});
    // The newest entry is the one that the member has just added; earlier ones may be the api's
    // own.
    return [[name, listeners.at(-1)![0]]];
  });
  // The 47 subscriptions without the three in `apart`.
  expect(found).toHaveLength(44);
  const asMember = (channel: string) =>
    `on-${channel}`.replace(/[:-](.)/g, (_, first: string) => first.toUpperCase());
  // 'regionUpdated' becomes 'onRegionUpdated', and 'emptyBucket:progress' becomes
  // 'onEmptyBucketProgress'. Only the two members listed here depart from that rule.
  expect(found.filter(([name, channel]) => name !== asMember(channel!))).toEqual([
    ['onInvalidCredentials', 'aws-invalid-creds'],
    ['onZavuSyncInvalidation', 'zavu:publish:syncInvalidation'],
  ]);
});

it('ends the latest progress subscription of a listener, and that one only', () => {
  const { api, push } = openDoor();
  const heard: unknown[] = [];
  const listener = (job: { jobId: string }) => void heard.push(job);
  // Removing a listener that was never added must not throw.
  api.offMultiDownloadProgress(listener);
  expect(api.onMultiDownloadProgress(listener)).toBeUndefined();
  api.onMultiDownloadProgress(listener);
  push('multiDownload:progress', 1);
  // The second removal finds nothing, since only the latest subscription of a listener can be
  // ended this way. The earlier one stays and hears 2, which gives 1, 1, 2.
  api.offMultiDownloadProgress(listener);
  api.offMultiDownloadProgress(listener);
  push('multiDownload:progress', 2);
  expect(heard).toEqual([1, 1, 2]);
});

it("listens to the updater's six channels and to no other", () => {
  const { api, push } = openDoor();
  const heard: unknown[] = [];
  const channels = [
    'update-available',
    'update-not-available',
    'download-progress',
    'update-downloaded',
    'error',
    'checking-for-update',
  ].map((name) => `auto-update/event/${name}`);
  const callback = (...values: unknown[]) => void heard.push(values);
  // 'regionUpdated' is not one of the updater's channels: subscribing to it is ignored, yet still
  // returns a function that can be called.
  const ends = [...channels, 'regionUpdated'].map((channel) => api.onAutoUpdateEvent(channel, callback));
  for (const channel of [...channels, 'regionUpdated']) push(channel, channel, 'more');
  // Unlike the other events, these pass on every value, 'more' included.
  expect(heard).toEqual(channels.map((channel) => [channel, 'more']));

  api.offAutoUpdateEvent('regionUpdated', callback);
  for (const end of [...ends, ...ends]) end();
  for (const channel of channels) push(channel, 'after');
  expect(heard).toHaveLength(6);
});

it("keeps the updater's latest news until somebody listens, and hands it over once", () => {
  const { api, push } = openDoor();
  const heard: unknown[] = [];
  const listen = (name: string) =>
    api.onAutoUpdateEvent(`auto-update/event/${name}`, (news) => void heard.push(`${name} ${news}`));
  push('auto-update/event/update-available', 'one');
  push('auto-update/event/update-downloaded', 'two');
  // Only the last news is kept across all channels, so 'one' is lost. Listening to
  // 'update-available' does not use up 'two', which goes to the first listener of its own channel
  // and not to the second.
  for (const name of ['update-available', 'update-downloaded', 'update-downloaded']) listen(name);
  expect(heard).toEqual(['update-downloaded two']);
});

it('keeps the latest link while nobody listens, and hands it over once', () => {
  const { api, push } = openDoor();
  const heard: string[] = [];
  const listen = (who: string) => api.onMireloDeepLink((link) => void heard.push(`${who} ${link}`));
  push('mirelo:deep-link', 'one');
  push('mirelo:deep-link', 'two');
  const endFirst = listen('first');
  // The waiting link is handed over during the subscribing itself, and 'two' has replaced 'one'.
  expect(heard).toEqual(['first two']);

  const endSecond = listen('second');
  endFirst();
  push('mirelo:deep-link', 'three');
  endSecond();
  push('mirelo:deep-link', 'four');
  listen('third');
  // 'three' was heard by the second listener and does not wait any more; 'four' came when nobody
  // listened and goes to the third.
  expect(heard).toEqual(['first two', 'second three', 'third four']);
});

it('gives a waiting link to nobody else when the callback fails', () => {
  const { api, push } = openDoor();
  push('mirelo:deep-link', 'one');
  const failing = () => {
    throw new Error('broken');
  };
  // The error comes out of the subscribing call, and the link counts as handed over all the same.
  expect(() => api.onMireloDeepLink(failing)).toThrow('broken');
  const heard: string[] = [];
  api.onMireloDeepLink((link) => void heard.push(link));
  expect(heard).toEqual([]);
});

it('knows where the program came from and where a file lies', () => {
  const { api } = openDoor();
  expect(api.distributionChannel).toBe('direct');
  // Without `microsoftStore` on the door the answer is 'direct'.
  expect(openDoor({ microsoftStore: true }).api.distributionChannel).toBe('microsoft-store');
  expect(api.getPathForFile(new File([], 'notes.txt'))).toBe('/home/ada/notes.txt');
});

it('cannot be changed by the page', () => {
  const { api } = openDoor();
  for (const target of [
    api,
    api.glacier,
    api.createBucket,
    api.glacier.initiateRestore,
    api.onCopyProgress,
  ]) {
    // `Object.assign` throws when a property cannot be written, even outside strict mode. On `api`
    // this tries to replace a member; groups and the functions themselves have to refuse it too.
    expect(() => Object.assign(target, { createBucket: null })).toThrow(TypeError);
  }
});
