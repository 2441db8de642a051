export { MoneyLeaksHost } from './MoneyLeaksHost.tsx';
