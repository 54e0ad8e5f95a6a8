// Settings that are saved as soon as they change, from any screen.
export { FlagSwitch } from './FlagSwitch';
export { saveSetting } from './save-setting';
