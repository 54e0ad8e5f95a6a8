// The clinic's pages: reception, doctor and ward.
export { DoctorPage } from './DoctorPage';
export { ReceptionPage } from './ReceptionPage';
export { WardPage } from './WardPage';
