import { installApi } from './testing/api.ts';
import { installPageStorage } from './testing/pageStorage.ts';
import './styles/main.css';

installApi();
installPageStorage();
