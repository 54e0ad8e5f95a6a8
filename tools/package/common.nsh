; Settings that the launcher and the installer share.
Target amd64-unicode
!include LogicLib.nsh

Name "Pelluvo"
Caption "Pelluvo"
OutFile "${OUT_FILE}"
Icon "${ICON}"
RequestExecutionLevel user
ManifestDPIAware true

VIProductVersion "${VERSION}.0"
VIAddVersionKey ProductName "Pelluvo"
VIAddVersionKey FileDescription "Pelluvo"
VIAddVersionKey FileVersion "${VERSION}"
VIAddVersionKey LegalCopyright "Pelluvo"
