// The settings page, which hosts every configuration screen as a tab.
export { SettingsPage } from './SettingsPage';
