export { PiiScannerDb } from './database/piiScannerDb.ts';
export { registerSecurityScan } from './registerSecurityScan.ts';
