import { installApi } from './testing/api.ts';
import { installPageStorage } from './testing/pageStorage.ts';
import './styles/main.css';

installApi();
installPageStorage();
// React would note each component that it renders for developer tools, which nobody opens here. It takes as long as the
// rendering itself.
Object.assign(console, { createTask: undefined, timeStamp: undefined });
