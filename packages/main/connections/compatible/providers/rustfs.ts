/*
 * Describes a self-hosted RustFS server as data, with two functions: recognises tests an address,
 * and the preset comes from selfHosted with us-east-1.
 */
import { selfHosted } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const rustfs: CompatibleProvider = {
  id: 'rustfs',
  label: 'RustFS',
  kind: 'self-hosted',
  input: 'origin',
  field: {
    label: 'RustFS origin',
    placeholder: 'http://127.0.0.1:9000',
    seed: 'http://127.0.0.1:9000',
  },
  documentationUrl: 'https://docs.rustfs.com/',
  sources: ['https://docs.rustfs.com/'],
  guidance: [
    'RustFS serves the S3 API on port 9000 and its console on 9001 by default.',
    "Never keep the server's well-known default credentials.",
  ],
  limitations: ['RustFS does not publish a per-operation compatibility matrix; features are untested.'],
  capabilities: {},
  recognises: ({ hostname }) => hostname.includes('rustfs'),
  preset: selfHosted('us-east-1'),
};
