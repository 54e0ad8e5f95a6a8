; Installs the till for the current user. /S is silent, and /RUN starts the till afterwards.
; The shop's data is in %APPDATA%\Pelluvo, which neither installing nor uninstalling touches.
; Defines: VERSION, ICON, NODE, LAUNCHER, APP_DIR, OUT_FILE.
!include common.nsh
!include FileFunc.nsh
!include WinVer.nsh

!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!include MUI2.nsh

!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\Pelluvo"
!define TILL "$INSTDIR\app\${LAUNCHER}"
; A quitting till first takes a backup, which can take minutes on a slow disk.
!define QUIT_TIMEOUT_S 300
!define RENAME_TIMEOUT_S 30

Var Mutex

BrandingText "Pelluvo ${VERSION}"
InstallDir "$LOCALAPPDATA\Programs\Pelluvo"
SetCompressor zlib
AllowSkipFiles off

!insertmacro MUI_PAGE_INSTFILES
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_FUNCTION StartTill
!insertmacro MUI_PAGE_FINISH
!define MUI_UNCONFIRMPAGE_TEXT_TOP "Pelluvo will be removed from this computer. Your shop's data and backups stay saved."
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE English

; Windows refuses to open a running program for writing. Sets the error flag in that case.
!macro CheckNotRunning PROGRAM
  ${If} ${FileExists} "$INSTDIR\app\${PROGRAM}"
    FileOpen $0 "$INSTDIR\app\${PROGRAM}" a
    FileClose $0
  ${EndIf}
!macroend

; Aborts if the till keeps running. It is never killed: it may be in the middle of a sale.
!macro WaitForTill
  StrCpy $1 0
  ${Do}
    ClearErrors
    !insertmacro CheckNotRunning "${NODE}"
    !insertmacro CheckNotRunning "${LAUNCHER}"
    ${IfNot} ${Errors}
      ${Break}
    ${ElseIfNot} ${Silent}
      MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Pelluvo is open. Close it, then click Retry." IDRETRY +2
      Abort "Pelluvo is still open."
    ${ElseIf} $1 >= ${QUIT_TIMEOUT_S}
      Abort
    ${EndIf}
    IntOp $1 $1 + 1
    Sleep 1000
  ${Loop}
!macroend

; Retries, because virus scanners hold new files for a while. Sets the error flag on failure.
!macro RenameFolder FROM TO
  StrCpy $1 0
  ${Do}
    ClearErrors
    Rename "$INSTDIR\${FROM}" "$INSTDIR\${TO}"
    ${IfNot} ${Errors}
      ${Break}
    ${ElseIf} $1 >= ${RENAME_TIMEOUT_S}
      SetErrors
      ${Break}
    ${EndIf}
    IntOp $1 $1 + 1
    Sleep 1000
  ${Loop}
!macroend

; Sets the error flag unless /RUN was given.
!macro CheckRunOption
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 "/RUN" $0
!macroend

Function StartTill
  SetOutPath $INSTDIR
  Exec '"${TILL}"'
FunctionEnd

; A till that quit for an update must come back, even as the old version.
Function RestartOldTill
  !insertmacro CheckRunOption
  ${IfNot} ${Errors}
    !insertmacro WaitForTill
    Call StartTill
    MessageBox MB_OK|MB_ICONEXCLAMATION "The update could not be installed. Pelluvo has kept your current version."
  ${EndIf}
FunctionEnd

; Called before the last dialog, which may stay open for days.
Function ReleaseMutex
  System::Call 'kernel32::CloseHandle(p $Mutex)'
FunctionEnd

Function .onInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "Pelluvo needs Windows 10 or newer." /SD IDOK
    Abort
  ${EndIf}
  ; Two installers would unpack into the same folder.
  System::Call 'kernel32::CreateMutexW(p 0, i 0, w "PelluvoInstaller") p .r1 ?e'
  Pop $0
  StrCpy $Mutex $1
  ${If} $0 = 183 ; ERROR_ALREADY_EXISTS
    MessageBox MB_OK|MB_ICONINFORMATION "Pelluvo is already being installed." /SD IDOK
    Call ReleaseMutex
    Call RestartOldTill
    Abort
  ${EndIf}
FunctionEnd

Section
  ; The old version stays complete until the new one is, so a failure leaves a working till.
  RMDir /r "$INSTDIR\app.new"
  RMDir /r "$INSTDIR\app.old"
  SetOutPath "$INSTDIR\app.new"
  File /r "${APP_DIR}/*"
  SetOutPath $INSTDIR
  !insertmacro WaitForTill

  ${If} ${FileExists} "$INSTDIR\app\*.*"
    !insertmacro RenameFolder app app.old
    ${If} ${Errors}
      Abort "Another program is using Pelluvo's folder. Restart the computer, then try again."
    ${EndIf}
  ${Else}
    ; Only on the first install, so that a deleted shortcut stays deleted.
    CreateShortcut "$DESKTOP\Pelluvo.lnk" "${TILL}"
  ${EndIf}
  !insertmacro RenameFolder app.new app
  ${If} ${Errors}
    !insertmacro RenameFolder app.old app
    Abort "Another program is using Pelluvo's folder. Restart the computer, then try again."
  ${EndIf}

  CreateShortcut "$SMPROGRAMS\Pelluvo.lnk" "${TILL}"
  WriteUninstaller "$INSTDIR\Uninstall.exe"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayName "Pelluvo"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayVersion "${VERSION}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayIcon "${TILL}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" Publisher "Pelluvo"
  WriteRegStr HKCU "${UNINSTALL_KEY}" UninstallString '"$INSTDIR\Uninstall.exe"'
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" NoModify 1
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" NoRepair 1

  !insertmacro CheckRunOption
  ${IfNot} ${Errors}
    Call StartTill
  ${EndIf}
  RMDir /r "$INSTDIR\app.old"
  Call ReleaseMutex
SectionEnd

Function .onInstFailed
  SetOutPath $INSTDIR
  RMDir /r "$INSTDIR\app.new"
  Call ReleaseMutex
  Call RestartOldTill
FunctionEnd

Section Uninstall
  !insertmacro WaitForTill
  RMDir /r "$INSTDIR\app"
  RMDir /r "$INSTDIR\app.new"
  RMDir /r "$INSTDIR\app.old"
  Delete "$INSTDIR\Uninstall.exe"
  RMDir $INSTDIR
  Delete "$DESKTOP\Pelluvo.lnk"
  Delete "$SMPROGRAMS\Pelluvo.lnk"
  DeleteRegKey HKCU "${UNINSTALL_KEY}"
SectionEnd
