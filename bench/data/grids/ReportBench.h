#pragma once

int BenchReports(); // 1 when a limit was passed
