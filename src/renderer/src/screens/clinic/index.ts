export { DoctorPage } from './DoctorPage';
export { ReceptionPage } from './ReceptionPage';
export { WardPage } from './WardPage';
