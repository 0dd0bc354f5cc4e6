/** Units that are written as words, and functions in formulas: no dictionary of any language has them all. */
const UNITS = new Set(
  (
    'mol mmol kmol µmol bit kbit Mbit Gbit Tbit bps kbps Mbps Gbps Tbps kB MB GB TB PB KiB MiB GiB TiB Hz kHz MHz GHz THz ' +
    'mm cm dm km nm µm mg µg kg ml mL cl dl hl µl cm² m² km² m³ Pa hPa kPa MPa GPa mbar Nm kN MN kJ MJ GJ kcal cal eV keV MeV ' +
    'mW kW MW GW TW Wh kWh MWh GWh TWh VA kVA MVA var kvar Mvar mA kA Ah mAh mV kV MV mF µF nF pF mH µH dB dBA dBm lm lx cd ' +
    'Wb sr rad mrad ppm ppb rpm fps dpi ppi px pt mph kph psi bar Btu cfm gpm hp ft yd lb lbs oz gal qt sq cu hr hrs min sec ' +
    'ms ns µs wk wks yr yrs ln lg log exp lim sin cos tan cot sinh cosh tanh arcsin arccos arctan mod sgn det'
  ).split(' '),
);

export const isUnit = (word: string): boolean => UNITS.has(word);
