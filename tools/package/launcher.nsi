; Pelluvo.exe: runs the till without a console window, logs its output, and shows a message box
; when it fails. Defines: VERSION, ICON, NODE, OUT_FILE.
!include common.nsh
!include FileFunc.nsh

SilentInstall silent

!define CREATE_NO_WINDOW 0x08000000
!define STARTF_USESTDHANDLES 0x100
!define FILE_APPEND_DATA 4
!define FILE_SHARE_ALL 7
!define OPEN_ALWAYS 4
!define INFINITE -1
!define MAX_LOG_BYTES 2000000

Var LogDir
Var LogHandle
Var FailureFile

; If the log can't be opened the handle is invalid, and the till runs without a log.
Function OpenLog
  StrCpy $LogDir "$APPDATA\Pelluvo"
  CreateDirectory $LogDir
  FileOpen $0 "$LogDir\till.log" r
  FileSeek $0 0 END $1
  FileClose $0
  ${If} $1 > ${MAX_LOG_BYTES}
    Delete "$LogDir\till.old.log"
    Rename "$LogDir\till.log" "$LogDir\till.old.log"
  ${EndIf}
  ; SECURITY_ATTRIBUTES that let the till inherit the handle.
  System::Call '*(i 24, i 0, p 0, i 1, i 0) p .r0'
  StrCpy $1 "$LogDir\till.log"
  System::Call 'kernel32::CreateFileW(w r1, i ${FILE_APPEND_DATA}, i ${FILE_SHARE_ALL}, p r0, i ${OPEN_ALWAYS}, i 0, p 0) p .s'
  Pop $LogHandle
FunctionEnd

; Waits for the till to exit. Leaves its exit code in $0, or 1 if it could not be started.
Function RunTill
  ${GetParameters} $0
  ; A virus scanner that inspects TLS has its own certificate, which only Windows' store knows.
  StrCpy $1 '"$EXEDIR\${NODE}" --use-system-ca "$EXEDIR\out\main\index.js" $0'
  ; STARTUPINFOW and PROCESS_INFORMATION. The plug-in doesn't align fields, so padding is explicit.
  System::Call '*(i 104, i 0, p 0, p 0, p 0, i 0, i 0, i 0, i 0, i 0, i 0, i 0, i ${STARTF_USESTDHANDLES}, i 0, i 0, p 0, p 0, p $LogHandle, p $LogHandle) p .r2'
  System::Call '*(p 0, p 0, i 0, i 0) p .r3'
  ; Not the program's folder: programs that the till opens inherit it, and would block an update.
  StrCpy $4 $SYSDIR
  System::Call 'kernel32::CreateProcessW(p 0, w r1, p 0, p 0, i 1, i ${CREATE_NO_WINDOW}, p 0, w r4, p r2, p r3) i .r5'
  StrCpy $0 1
  ${If} $5 <> 0
    System::Call '*$3(p .r6)'
    System::Call 'kernel32::WaitForSingleObject(p r6, i ${INFINITE})'
    System::Call 'kernel32::GetExitCodeProcess(p r6, *i .r0)'
  ${EndIf}
FunctionEnd

Function ShowFailure
  ClearErrors
  FileOpen $0 $FailureFile r
  FileReadUTF16LE $0 $1
  FileClose $0
  ${If} ${Errors}
    StrCpy $1 "Pelluvo stopped unexpectedly. Start it again; if that fails, install it again. Your data stays saved."
  ${EndIf}
  MessageBox MB_OK|MB_ICONSTOP|MB_SETFOREGROUND "$1$\n$\nDetails are in $LogDir\till.log"
  SetErrorLevel 1
FunctionEnd

Section
  Call OpenLog
  InitPluginsDir
  StrCpy $FailureFile "$PLUGINSDIR\failure.txt"
  StrCpy $0 $FailureFile
  System::Call 'kernel32::SetEnvironmentVariableW(w "PELLUVO_FAILURE_FILE", w r0)'
  Call RunTill
  ${If} $0 <> 0
    Call ShowFailure
  ${EndIf}
SectionEnd
