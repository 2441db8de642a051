import type { Shell } from '@corvane/shell';
import type { NetworkSettings } from '../../connections/index.ts';
import { DeviceSignIn } from './deviceSignIn.ts';
import { PortalClients } from './portalClients.ts';
import { Portals } from './portals.ts';
import { PortalTokens } from './portalTokens.ts';

/** The portals of IAM Identity Center, and the way in to them. */
export interface IdentityCenter {
  clients: PortalClients;
  portals: Portals;
  deviceSignIn: DeviceSignIn;
}

interface IdentityCenterParts {
  shell: Pick<Shell, 'name' | 'settings' | 'secureStorage'>;
  network: Pick<NetworkSettings, 'cachedAwsRequestHandler'>;
}

export function createIdentityCenter({ shell, network }: IdentityCenterParts): IdentityCenter {
  const clients = new PortalClients(network);
  const tokens = new PortalTokens(shell);
  return {
    clients,
    portals: new Portals(clients, tokens),
    deviceSignIn: new DeviceSignIn(clients, tokens, shell.name),
  };
}
