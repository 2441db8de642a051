import { answerOf } from '../../answers/answerOf.ts';
import type { ConfirmBillableOperation } from '../../cost/index.ts';
import { type EndpointTrust, endpointTlsRequest } from '../network/endpointTrust.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { signInToServer } from './signInToServer.ts';
import { analyzeEndpoint } from './useEndpointAnalysis.ts';
import type { ServerForm } from './useServerForm.ts';

interface ServerConnection {
  form: ServerForm;
  /** The preset that was chosen, if any. */
  provider: string | undefined;
  /** The saved account whose keys are given anew. */
  renewed: SavedAccount | undefined;
  trust: EndpointTrust;
  /** Asks the user to review what the test costs and needs. */
  confirm: ConfirmBillableOperation;
  /** Told when the server is about to be reached. */
  onSignIn: () => void;
}

/**
 * Checks the form, asks the user and signs in. Answers false when the user decided against it; otherwise it fails with
 * what to tell them.
 */
export async function connectToServer(connection: ServerConnection): Promise<boolean> {
  const { form, provider, renewed, trust, confirm, onSignIn } = connection;
  const { endpoint, region, accessKeyId, secret, label, pathStyle } = form;
  if (!endpoint || !region || !accessKeyId || !secret)
    throw new Error('Endpoint, Region, access key, and secret key are required.');
  const analysis = await analyzeEndpoint({ endpoint, region, pathStyle, provider });
  if (!analysis.success) throw new Error(analysis.error || 'Endpoint settings are invalid.');
  if (analysis.placeholder)
    throw new Error(`Replace the ${analysis.placeholder} placeholder before connecting.`);

  const isReviewed = await confirm({
    operation: 's3-compatible-request',
    region,
    resource: endpoint,
    usage: { requestCount: 1 },
    permissions: ['s3:ListAllMyBuckets'],
    details: [
      'Sends a signed ListBuckets request to the exact endpoint after main-process URL validation.',
      `Addressing: ${pathStyle ? 'path style' : 'virtual-host style'}.`,
      'A successful test activates this endpoint for core S3 browsing and upload clients; AWS-only services can remain unavailable.',
    ],
  });
  if (!isReviewed) return false;

  // As the program writes them, so that the connection has the same name wherever it is kept.
  const server = analysis.endpoint.endpoint;
  await setTrust(server, trust);
  onSignIn();
  return await signInToServer({
    accessKeyId,
    secretAccessKey: secret,
    region: analysis.region,
    endpointUrl: server,
    forcePathStyle: pathStyle,
    label,
    renewed,
    providerHint: analysis.profile.confidence === 'selected' ? provider : undefined,
  });
}

/** What is set for the server already stays when the form says nothing of its certificates. */
async function setTrust(endpoint: string, trust: EndpointTrust): Promise<void> {
  const { caPath, allowSelfSigned, acknowledged } = trust;
  if (allowSelfSigned && !acknowledged)
    throw new Error('Confirm the insecure-certificate warning or turn off “Allow self-signed”.');
  if (!caPath.trim() && !allowSelfSigned) return;
  const request = api.networkSettingsSetEndpointTls(endpointTlsRequest(endpoint, trust));
  await answerOf(request, 'TLS settings are invalid.');
}
