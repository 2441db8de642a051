const letters = 'Zq7Kw2Ln9Xc4Vb6Mt1Rp8Yd3Hs5Gf0JuEaQoTiBe';

/** Made-up secrets for tests, put together here so that nobody takes them for leaked ones. */
export const testSecrets = {
  accessKey: `AK${'IA'}${'Z7Q2'.repeat(4)}`,
  secretKey: letters,
  gitHubToken: `gh${'p_'}${letters.slice(0, 36)}`,
  slackToken: `xo${'xb-'}1234567890-abc`,
  webToken: ['eyJhbGciOi', 'eyJzdWIiOi', 'c2lnbmF0dXJl'].join('.'),
  pem: `-----BEGIN ${'RSA PRIVATE'} KEY-----`,
  password: 'Sommer2026',
  cardNumber: '4111 1111 1111 1111',
};
