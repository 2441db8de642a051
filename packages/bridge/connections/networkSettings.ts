import { ask, request } from '../declare.ts';

/** Certificates and proxies, for each connection. */
export const networkSettingsRequests = {
  networkSettingsGet: ask('networkSettings:get', 'reads'),
  networkSettingsSetEndpointTls: request('networkSettings:setEndpointTls', 'reads'),
  networkSettingsRemoveEndpointTls: request('networkSettings:removeEndpointTls', 'reads'),
  networkSettingsSetProxy: request('networkSettings:setProxy', 'reads'),
  networkSettingsPickCaBundle: ask('networkSettings:pickCaBundle', 'reads'),
  networkSettingsInspectCaBundle: request('networkSettings:inspectCaBundle', 'reads'),
};
