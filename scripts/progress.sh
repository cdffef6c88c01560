# SPDX-License-Identifier: AGPL-3.0-or-later
# Sourced by the other scripts.

# with_progress LOG REPORT COMMAND...: runs the command with its output in the log, and every few seconds
# prints what the function REPORT makes of the log, so that nobody takes a long step for a hanging one.
with_progress() {
    local log=$1 report=$2 running status=0
    shift 2
    : >"$log"

    # The reporter is the one in the background, so that Ctrl+C reaches the command. Waiting for a line that
    # never comes is a sleep that ends with the command.
    exec {running}> >(while read -rt 5; [ $? -gt 128 ]; do "$report" "$log" || true; done)
    "$@" >"$log" 2>&1 {running}>&- || status=$?
    exec {running}>&-
    return $status
}
