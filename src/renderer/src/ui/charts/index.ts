// The charts. Kept out of the kit's index, so that they load with the pages that draw them.
export { BarList, BarRow } from './bars';
export { ColumnChart } from './ColumnChart';
export { Heatmap } from './Heatmap';
export { LineChart } from './LineChart';
export { RadarChart } from './RadarChart';
export { RadialGauge } from './RadialGauge';
