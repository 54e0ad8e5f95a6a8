// The owner's page for the business's branches.
export { BranchesPage } from './BranchesPage';
